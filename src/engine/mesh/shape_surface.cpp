/*
 * Sets how a shape's surface looks: shading, colour, material and texture coordinates. The setters
 * write to the faces or their corners in place and return the shape, so calls can be chained; the
 * positions of the points stay as they are. Smoothing stores just an angle in each face, and
 * CornerNormals derives the normals from it when asked. PaintCorners relies on that, so the angles
 * must be set before it runs.
 */
#include <algorithm>
#include <cmath>

#include "engine/mesh/noise.h"
#include "engine/mesh/shape.h"

namespace Engine {

Shape& Shape::Flat() {
    return Smooth(0);
}

Shape& Shape::Smooth(float angle) {
    for (Face& face : faces) {
        face.smoothAngle = angle;
    }
    return *this;
}

Shape& Shape::Paint(Color color) {
    for (Face& face : faces) {
        for (Corner& corner : face.Corners()) {
            corner.color = color;
        }
    }
    return *this;
}

Shape& Shape::PaintFaces(const std::function<Color(const Spot&)>& choose) {
    for (Face& face : faces) {
        // The first corner's colour stands for the whole face's present colour.
        const Color color = choose({Center(face), Normal(face), face.corners[0].color});
        for (Corner& corner : face.Corners()) {
            corner.color = color;
        }
    }
    return *this;
}

Shape& Shape::PaintCorners(const std::function<Color(const Spot&)>& choose) {
    const auto normals = CornerNormals();
    for (std::size_t face = 0; face < faces.size(); ++face) {
        for (int i = 0; i < faces[face].cornerCount; ++i) {
            Corner& corner = faces[face].corners[i];
            corner.color = choose({points[corner.point].position, normals[face][i], corner.color});
        }
    }
    return *this;
}

Shape& Shape::Speckle(float amount, std::uint32_t seed) {
    int index = 0;
    for (Face& face : faces) {
        // The hash depends on the face's number and the seed, so the same face order gives the
        // same pattern. With an amount of 0.1, a hash of 0.75 gives a brightness of 1.05.
        const float brightness = 1 + amount * (2 * HashToUnit(index++, 0, 0, seed) - 1);
        for (Corner& corner : face.Corners()) {
            corner.color = corner.color.Shaded(brightness);
        }
    }
    return *this;
}

Shape& Shape::UseMaterial(int material) {
    for (Face& face : faces) {
        face.material = material;
    }
    return *this;
}

Shape& Shape::ProjectUv(float tileSize) {
    for (Face& face : faces) {
        const Vec3 facing = glm::abs(Normal(face));
        for (Corner& corner : face.Corners()) {
            const Vec3 at = points[corner.point].position / tileSize;
            // Faces that look mostly up or down are projected along y, the others along the larger
            // of x and z. For a wall facing x and a tile size of 2, the point (4, 3, 1) gets (0.5,
            // -1.5).
            if (facing.y > std::max(facing.x, facing.z)) {
                corner.uv = {at.x, at.z};
            } else {
                corner.uv = {facing.x > facing.z ? at.z : at.x, -at.y};
            }
        }
    }
    return *this;
}

Shape& Shape::MapUv(const std::function<Vec2(Vec3)>& uvAt) {
    for (Face& face : faces) {
        for (Corner& corner : face.Corners()) {
            corner.uv = uvAt(points[corner.point].position);
        }
    }
    return *this;
}

std::vector<std::array<Vec3, 4>> Shape::CornerNormals() const {
    std::vector<Vec3> faceNormals;
    std::vector<std::vector<std::size_t>> smoothFacesAt(points.size());
    for (const Face& face : faces) {
        for (const Corner& corner : face.Corners()) {
            if (face.smoothAngle > 0) {
                // The face's normal is added after this loop, so the list's size is still this
                // face's own index.
                smoothFacesAt[corner.point].push_back(faceNormals.size());
            }
        }
        faceNormals.push_back(Normal(face));
    }

    std::vector<std::array<Vec3, 4>> normals(faces.size());
    for (std::size_t face = 0; face < faces.size(); ++face) {
        // The plain face normal is what flat faces keep, and it also fills the unused fourth entry
        // of triangles.
        normals[face].fill(faceNormals[face]);
        if (faces[face].smoothAngle <= 0) {
            continue;
        }
        // A limit of 60 degrees becomes a cosine of 0.5. Each face applies its own limit, so a
        // face may blend in a neighbour that does not blend it in return.
        const float leastAlignment = std::cos(glm::radians(faces[face].smoothAngle));
        for (int i = 0; i < faces[face].cornerCount; ++i) {
            Vec3 sum{0};
            for (const std::size_t neighbour : smoothFacesAt[faces[face].corners[i].point]) {
                if (glm::dot(faceNormals[face], faceNormals[neighbour]) >= leastAlignment) {
                    sum += faceNormals[neighbour];
                }
            }
            // Normals that cancel out have no direction to normalize, so the corner keeps the face
            // normal.
            if (glm::length(sum) > 0) {
                normals[face][i] = glm::normalize(sum);
            }
        }
    }
    return normals;
}

}  // namespace Engine

// morvask-server: runs the game's servers, and is the operator's tool. See docs/hosting.md.
#include <csignal>

#include <CLI/CLI.hpp>
#include <sys/resource.h>

#include "rules/versions.h"
#include "server/host/backup.h"
#include "server/host/operator_commands.h"
#include "server/host/running_host.h"

namespace {

using Engine::Error;
using Engine::Result;

// What the command line says, before it is checked. The host, the key and the certificate stay
// outside `settings` until CompleteSettings has looked at them.
struct ServeOptions {
    Server::HostSettings settings;
    Server::Services services;
    std::string publicHost;
    std::string cloudKey;
    Online::CertificateFiles certificate;
};

// Turns a result into the exit code. Output goes to stdout and failures to stderr, so a script can
// read one without the other.
int Report(const Result<std::string>& output) {
    if (!output) {
        fmt::print(stderr, "{}\n", output.Failure().message);
        return EXIT_FAILURE;
    }
    fmt::print("{}\n", *output);
    return EXIT_SUCCESS;
}

// CLI11 keeps references to these fields and writes them while it parses, so `options` must live
// until then. The defaults in the help are read from HostSettings and need no second copy here.
void AddServeOptions(CLI::App& serve, ServeOptions& options) {
    Server::HostSettings& settings = options.settings;
    serve
        .add_option_function<std::vector<std::string>>(
            "--only",
            [&options](const std::vector<std::string>& names) {
                const auto isNamed = [&](const char* name) { return std::ranges::count(names, name) > 0; };
                // Sets all three, so a service that is not named is turned off: "--only
                // relay,chat" gives no cloud. Without --only this does not run, and Services keeps
                // its own defaults.
                options.services = {.cloud = isNamed("cloud"), .relay = isNamed("relay"), .chat = isNamed("chat")};
            },
            "Run some of the services: cloud, relay, chat")
        ->delimiter(',')
        ->check(CLI::IsMember({"cloud", "relay", "chat"}));
    serve.add_option("--listen", settings.bindAddress, "The address to listen on; 0.0.0.0 for all")
        ->capture_default_str()
        ->check(CLI::ValidIPV4);
    serve.add_option("--host", options.publicHost, "The name or address by which players reach this machine");
    serve.add_option("--port", settings.cloudPort, "The cloud's TCP port; 0 for any")->capture_default_str();
    serve.add_option("--relay-port", settings.relayPort, "The relay's UDP port; 0 for any")->capture_default_str();
    serve.add_option("--chat-port", settings.chatPort, "The chat's UDP port; 0 for any")->capture_default_str();
    serve
        .add_option("--connections", settings.mostConnections,
                    "The most players and downloads that the cloud serves at once")
        ->capture_default_str()
        ->check(CLI::PositiveNumber);
    serve.add_option("--regions", settings.regions, "The regions that this relay serves; all when left out")
        ->delimiter(',')
        ->check(CLI::IsMember(Server::RelayOptions().regions));
    serve.add_option("--cloud-key", options.cloudKey,
                     "The cloud's public key, for a relay or a chat without its cloud");
    CLI::Option* certificate =
        serve.add_option("--certificate", options.certificate.certificate, "A PEM chain from an authority");
    CLI::Option* key = serve.add_option("--certificate-key", options.certificate.privateKey, "Its private key");
    // Each needs the other, so CLI11 refuses one alone. CompleteSettings relies on this when it
    // looks at the certificate only.
    certificate->needs(key);
    key->needs(certificate);
}

/// Adds a command, whose arguments are gathered in `words`.
void AddOperatorCommand(CLI::App& program, const Server::OperatorCommand& command, std::vector<std::string>& words) {
    CLI::App* subcommand = program.add_subcommand(command.name, command.description);
    // Replaces CLI11's help, which would list the made-up names word1, word2 and so on. `command`
    // is captured by reference and must live until parsing is over.
    subcommand->formatter_fn([&command](const CLI::App*, const std::string&, CLI::AppFormatMode) {
        return fmt::format("{}\nUsage: morvask-server {} {} --data FOLDER\n", command.description, command.name,
                           command.usage);
    });
    // Make an option for each word. If one option took them all, CLI11 would split a JSON array into several words.
    for (std::size_t i = 1; i <= command.mostArguments; ++i) {
        // A name without dashes makes a positional argument. None is required, so a command with
        // too few words still parses and goes on to Operate; more than `mostArguments` are an
        // error here.
        subcommand->add_option_function<std::string>(fmt::format("word{}", i),
                                                     [&words](const std::string& word) { words.push_back(word); });
    }
}

// Checks the options that depend on each other, which CLI11 cannot do one by one, and returns a
// completed copy. Serve calls it before it changes anything in the process, so a refusal has no
// effects.
Result<Server::HostSettings> CompleteSettings(const ServeOptions& options) {
    Server::HostSettings settings = options.settings;
    settings.publicHost = options.publicHost.empty() ? settings.bindAddress : options.publicHost;
    // This address means all interfaces when listening, but nobody can connect to it. The check
    // comes after the fallback, so it catches --listen without --host as well as --host with this
    // value.
    if (settings.publicHost == "0.0.0.0") {
        return Error{"Say with --host by which name or address players reach this machine"};
    }
    // Parse also accepts more than a host, so the parsed host must equal the whole text. With
    // "name:7000" the host is "name", which differs, and the option is refused.
    const std::optional<Online::WebAddress> parsed = Online::WebAddress::Parse(settings.publicHost);
    if (!parsed || parsed->host != settings.publicHost) {
        return Error{"--host takes a name or an IPv4 address, without a port"};
    }
    if (!options.certificate.certificate.empty()) {
        settings.certificate = options.certificate;
    }
    settings.cloudKey = Online::Cloud::TokenVerifier::FromText(options.cloudKey);
    // A relay or a chat alone has no cloud beside it to take the key from, so a key that is left
    // out or cannot be read stops the start.
    if (!options.services.cloud && !settings.cloudKey) {
        return Error{"Without the cloud, --cloud-key is needed, as the cloud prints it at its start"};
    }
    // Refused and not ignored, since an operator who gives a key most likely forgot --only.
    if (options.services.cloud && !options.cloudKey.empty()) {
        return Error{"--cloud-key is for a relay or a chat without its cloud: add --only relay or --only chat"};
    }
    return settings;
}

/// Each player takes a file descriptor, but the usual soft limit is about a thousand.
void RaiseDescriptorLimit() {
    // A process may raise its soft limit up to the hard one without privileges. If either call
    // fails, the server runs on with the limit it has.
    if (rlimit limit{}; getrlimit(RLIMIT_NOFILE, &limit) == 0) {
        limit.rlim_cur = limit.rlim_max;
        setrlimit(RLIMIT_NOFILE, &limit);
    }
}

// Blocks until a signal comes or the start fails. The host is destroyed on return, so Report
// prints "Stopped" only once the servers are down.
Result<std::string> Serve(const ServeOptions& options) {
    const Result<Server::HostSettings> settings = CompleteSettings(options);
    if (!settings) {
        return settings.Failure();
    }
    RaiseDescriptorLimit();

    // Block the signals before any thread starts. All threads inherit that, so the signals come to `sigwait` alone.
    sigset_t endSignals;
    sigemptyset(&endSignals);
    sigaddset(&endSignals, SIGTERM);
    sigaddset(&endSignals, SIGINT);
    pthread_sigmask(SIG_BLOCK, &endSignals, nullptr);

    const auto host = Server::RunningHost::Start(*settings, options.services);
    if (!host) {
        return host.Failure();
    }
    fmt::print("{}", (*host)->Description());
    if (settings->bindAddress == Server::HostSettings().bindAddress) {
        fmt::print("Only this machine can connect. To let others in, add --listen 0.0.0.0 --host NAME\n");
    }
    // Only a warning: the server runs on, and the operator can start it again with another name.
    if (settings->certificate && !Online::IsCertificateFor(settings->certificate->certificate, settings->publicHost)) {
        fmt::print("Warning: the certificate is not for {}, so games will refuse it. Name another --host\n",
                   settings->publicHost);
    }
    // Into a pipe or a file, stdout is buffered in blocks. Without the flush, the description
    // would stay in the buffer for as long as sigwait blocks.
    std::fflush(stdout);
    int received = 0;
    // A blocked signal stays pending, so one that came during Start ends the wait at once. Which
    // of the two it was makes no difference.
    sigwait(&endSignals, &received);
    return std::string("Stopped");
}

int Run(int argumentCount, char** arguments) {
    ServeOptions options;
    // An alias into the settings, so that --data serves all commands alike: serve finds it in its
    // options, and backup and the operator's commands use it directly.
    std::filesystem::path& folder = options.settings.cloud.folder;
    std::vector<std::string> words;
    std::filesystem::path destination;

    CLI::App program("The servers of Morvask 2, and the operator's commands", "morvask-server");
    program.set_version_flag("--version", std::string(Rules::GameVersion()));
    // Exactly one command must be given. Fallthrough lets --data stand after the command, as the
    // usage lines show it. Subcommands inherit this setting when they are added, so it must come
    // first.
    program.require_subcommand(1)->fallthrough();
    program.add_option("--data", folder, "The folder that holds the server's data")->required();
    CLI::App* serve = program.add_subcommand("serve", "Run the cloud, the relay and the chat until SIGTERM");
    AddServeOptions(*serve, options);
    for (const Server::OperatorCommand& command : Server::OperatorCommands()) {
        AddOperatorCommand(program, command, words);
    }
    CLI::App* backup = program.add_subcommand("backup", "Copy the data, even while the server runs");
    backup->add_option("destination", destination, "A new folder")->required();
    CLI11_PARSE(program, argumentCount, arguments);

    if (serve->parsed()) {
        return Report(Serve(options));
    }
    if (backup->parsed()) {
        const Result<> copied = Server::BackUp(folder, destination);
        return Report(copied ? Result<std::string>("Copied to " + destination.string()) : copied.Failure());
    }
    // The options gathered only the arguments, and Operate wants the command's name before them:
    // {name, word1, word2}. There is a front, because parsing fails without a subcommand.
    words.insert(words.begin(), program.get_subcommands().front()->get_name());
    return Report(Server::RunningHost::Operate(folder, words));
}

}  // namespace

int main(int argumentCount, char** arguments) {
    // Turns an exception into a message and a failing exit code; uncaught, it would abort the
    // process.
    try {
        return Run(argumentCount, arguments);
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "%s\n", failure.what());
        return EXIT_FAILURE;
    }
}

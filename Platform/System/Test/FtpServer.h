/*
 * Serves FTP clients one after another on a thread of its own, so a second client waits until the
 * first has gone. The thread accepts a connection, and talk() answers its commands line by line
 * until an empty line or the end of the connection. Data runs over a second socket: EPSV opens it,
 * and the next LIST, RETR or STOR uses it up. Tests set the public members to make the server
 * misbehave, and the flags and limits are atomic because the server thread reads them meanwhile.
 */
#pragma once

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sstream>
#include <string>
#include <thread>

/** A small FTP server on a port of this machine, over a folder of it. The password is "secret". */
class FtpServerC {
public:
    /* listenTo() writes the chosen port into m_unPort while m_iListening is initialised. The
       thread starts in the body, when the members it uses are ready. */
    explicit FtpServerC(const std::string& folder) : m_sRoot(folder), m_iListening(listenTo(m_unPort))
    {
        m_oThread = std::thread([this] {
            /* The loop ends when accept() fails, which the destructor brings about by shutting the
               listening socket down. */
            for (int client = accept(m_iListening, nullptr, nullptr); client >= 0;
                 client = accept(m_iListening, nullptr, nullptr)) {
                m_iClient = client;
                talk(client);
                /* Withdrawn before the close, because the system may give a closed number to the
                   next socket. */
                m_iClient = -1;
                close(client);
            }
        });
    }
    /* The thread holds this object's address, so it can be neither copied nor moved. */
    FtpServerC(const FtpServerC&) = delete;
    FtpServerC& operator=(const FtpServerC&) = delete;
    ~FtpServerC()
    {
        /* The order matters. Shutting the listening socket first keeps new clients out, and
           disconnect() then wakes a conversation that waits for its next line. The socket is
           closed after the join, since the thread uses it until then. */
        shutdown(m_iListening, SHUT_RDWR);
        disconnect();
        m_oThread.join();
        close(m_iListening);
    }

    unsigned short port() const { return m_unPort; }

    /** The client has to connect again. */
    void disconnect() { shutdown(m_iClient, SHUT_RDWR); }

    /* Sent as the first reply, with the line end added. The conversation goes on whatever it says. */
    std::string m_sGreeting = "220 ready";
    /** In place of what is in a folder. */
    std::string m_sListing;
    /** Lines of every listing beside those of the files. Set while nobody is connected. */
    std::string m_sForged;
    /** Listings never end. */
    std::atomic<bool> m_bEndless = false;
    /** Never says how an upload ended. */
    std::atomic<bool> m_bSilent = false;
    /** Downloads end in their middle. */
    std::atomic<bool> m_bBreaksOff = false;
    /** Its disk is full, or the connection is lost, after so many bytes of an upload. */
    std::atomic<std::size_t> m_nRoom = SIZE_MAX;
    /* SIZE_MAX is out of reach and so means no limit. */
    std::atomic<std::size_t> m_nLostAfter = SIZE_MAX;
    /** "RNFR": renames nothing. "RNTO": not over other files. "STOR": takes only short names, "STOR+": none.
     */
    std::string m_sRefused;

private:
    /* Measured against the whole argument of STOR: "a.txt" has 5 characters and passes,
       "a.txt.unfinished" has 16 and does not. */
    static constexpr std::size_t LONGEST_NAME = 12;

    /* Opens a listening socket on the loopback interface and returns it; the caller has to close
       it. Port 0 lets the system pick a free port, which getsockname() then reads back. */
    static int listenTo(unsigned short& port)
    {
        const int server = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address = {};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(server, reinterpret_cast<sockaddr*>(&address), size);
        getsockname(server, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        listen(server, 4);
        return server;
    }

    static void say(int socket, const std::string& text)
    {
        (void)!send(socket, text.data(), text.size(), MSG_NOSIGNAL);
    }

    /* Reads byte by byte so that nothing behind the line end is taken. An empty result means a
       blank line or a closed connection, and talk() stops on both. */
    static std::string readLine(int client)
    {
        std::string line;
        for (char character; recv(client, &character, 1, 0) == 1 && character != '\n';)
            if (character != '\r')
                line += character;
        return line;
    }

    /* Maps a client's path to one on this machine. An absolute name replaces the current folder,
       and the path is normalised before the root is put in front: in "/site 1" the name "../a.txt"
       becomes "/a.txt" below the root. At "/" a further ".." stays at "/". */
    std::filesystem::path hostOf(const std::string& name) const
    {
        return m_sRoot + (std::filesystem::path(m_sCurrent) / name).lexically_normal().string();
    }

    std::string listing() const
    {
        /* A set listing replaces everything, the forged lines included. */
        if (!m_sListing.empty())
            return m_sListing;
        std::ostringstream lines;
        /* The order of the entries is unspecified, so a reader has to sort them. */
        for (const auto& entry : std::filesystem::directory_iterator(hostOf("")))
            lines << (entry.is_directory() ? "drwxr-xr-x" : "-rw-r--r--") << " 1 user group "
                  << (entry.is_directory() ? 0 : entry.file_size()) << " Dec 23 10:00 "
                  << entry.path().filename().string() << "\r\n";
        return lines.str() + m_sForged;
    }

    void sendData(int client, int& passive, const std::string& data)
    {
        say(client, "150 here it comes\r\n");
        const int channel = accept(passive, nullptr, nullptr);
        /* An endless transfer repeats its data until the client closes the channel and send()
           fails. MSG_NOSIGNAL turns that into an error instead of a signal that would end the
           process. */
        while (send(channel, data.data(), data.size(), MSG_NOSIGNAL) > 0 && m_bEndless)
            ;
        close(channel);
        /* Marks the passive socket as used, so talk() does not close it a second time. */
        close(std::exchange(passive, -1));
    }

    /** False when there is no room for all of it. */
    bool receive(int channel, const std::filesystem::path& path)
    {
        /* Opening empties a file that is already there, before the first byte arrives. */
        std::ofstream file(path, std::ios::binary);
        char buffer[4096];
        std::size_t received = 0;
        for (ssize_t size; (size = recv(channel, buffer, sizeof buffer, 0)) > 0;
             received += std::size_t(size)) {
            /* Counts the bytes before this block, so the block that crosses the limit is still
               written whole. With room for 100000 and full blocks, 25 of them are written, 102400
               bytes. Later ones are read and dropped, which lets the client finish sending and get
               its answer. */
            if (received < m_nRoom)
                file.write(buffer, size);
            /* Cuts the control connection, while the data channel is read to its end. */
            if (received >= m_nLostAfter)
                disconnect();
        }
        close(channel);
        return received < m_nRoom;
    }

    void talk(int client)
    {
        int passive = -1;
        std::filesystem::path renamed;
        /* Every connection starts at the root, wherever the one before it was. */
        m_sCurrent = "/";
        say(client, m_sGreeting + "\r\n");
        for (std::string line = readLine(client); !line.empty(); line = readLine(client)) {
            /* Splits at the first space only, so "RETR site 1/b.txt" keeps the space in its file
               name. */
            const std::string command = line.substr(0, line.find(' '));
            const std::string value = command.size() < line.size() ? line.substr(command.size() + 1) : "";
            if (command == "USER") {
                say(client, "331 password\r\n");
            } else if (command == "PASS") {
                say(client, value == "secret" ? "230 welcome\r\n" : "530 wrong password\r\n");
            } else if (command == "PWD") {
                say(client, "257 \"" + m_sCurrent + "\"\r\n");
            } else if (command == "CWD") {
                const bool exists = std::filesystem::is_directory(hostOf(value));
                if (exists)
                    m_sCurrent = (std::filesystem::path(m_sCurrent) / value).lexically_normal();
                say(client, exists ? "250 done\r\n" : "550 no such folder\r\n");
            } else if (command == "EPSV") {
                unsigned short port = 0;
                passive = listenTo(port);
                say(client, "229 passive (|||" + std::to_string(port) + "|)\r\n");
            } else if (command == "LIST") {
                sendData(client, passive, listing());
                say(client, "226 done\r\n");
            } else if (command == "SIZE" && std::filesystem::is_regular_file(hostOf(value))) {
                say(client, "213 " + std::to_string(std::filesystem::file_size(hostOf(value))) + "\r\n");
            } else if (command == "RETR" && std::filesystem::is_regular_file(hostOf(value))) {
                std::ifstream file(hostOf(value), std::ios::binary);
                std::string data(std::istreambuf_iterator<char>(file), {});
                /* Half of the 14 bytes of "the first file" are 7. SIZE still tells the full
                   length. */
                data.resize(m_bBreaksOff ? data.size() / 2 : data.size());
                sendData(client, passive, data);
                say(client, m_bBreaksOff ? "426 broken off\r\n" : "226 done\r\n");
            } else if (command == "STOR" && m_sRefused != "STOR+" &&
                       (m_sRefused != command || value.size() <= LONGEST_NAME)) {
                say(client, "150 send it\r\n");
                const bool isWhole = receive(accept(passive, nullptr, nullptr), hostOf(value));
                close(std::exchange(passive, -1));
                /* When silent the file has arrived, but the client is left waiting for the final
                   reply. */
                if (!m_bSilent)
                    say(client, isWhole ? "226 done\r\n" : "552 disk full\r\n");
            } else if (command == "DELE" && std::filesystem::remove(hostOf(value))) {
                say(client, "250 done\r\n");
            } else if (command == "RNFR" && m_sRefused != command) {
                /* Remembered until RNTO names the target. */
                renamed = hostOf(value);
                say(client, "350 to what\r\n");
            } else if (command == "RNTO" &&
                       (m_sRefused != command || !std::filesystem::exists(hostOf(value)))) {
                /* Replaces a file that is already there, unless "RNTO" is refused, which sends
                   that case to the branch below. */
                std::filesystem::rename(renamed, hostOf(value));
                say(client, "250 done\r\n");
            } else {
                /* Also reached by known commands whose further condition failed, such as SIZE or
                   DELE for a file that does not exist. */
                say(client, command == "TYPE" ? "200 done\r\n" : "550 " + command + " refused\r\n");
            }
        }
        /* Closes a passive socket that was opened but not used by a transfer. */
        if (passive >= 0)
            close(passive);
    }

    std::string m_sRoot;
    std::string m_sCurrent = "/";
    /* Has to stand before m_iListening: members are initialised in this order, and a later 0 would
       overwrite the port that listenTo() stored. */
    unsigned short m_unPort = 0;
    int m_iListening;
    /* -1 while nobody is connected, when a shutdown of it merely fails. */
    std::atomic<int> m_iClient = -1;
    std::thread m_oThread;
};

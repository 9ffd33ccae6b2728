"""An FTP server on loopback for the user "ann" with the password "secret", in active mode only.

ftp_server.py FOLDER    prints its port, and runs until its standard input ends
"""
import logging
import sys
import threading

from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.handlers import FTPHandler
from pyftpdlib.servers import FTPServer


class Handler(FTPHandler):
    authorizer = DummyAuthorizer()
    auth_failed_timeout = 0.001
    proto_cmds = {name: how for name, how in FTPHandler.proto_cmds.items() if name not in ("PASV", "EPSV", "EPRT")}


logging.disable()
Handler.authorizer.add_user("ann", "secret", sys.argv[1], perm="elw")
server = FTPServer(("127.0.0.1", 0), Handler)
threading.Thread(target=server.serve_forever, daemon=True).start()
print(server.address[1], flush=True)
sys.stdin.read()

"""A web server on loopback that keeps what it is sent.

web_server.py FOLDER [tls]    prints its port, and runs until its standard input ends

Request number N leaves FOLDER/N/: `request` (its first line and its head), `fields` (their names, in order), a
file for each field, and for an uploaded file also `filename`. It answers with the status that stands in
FOLDER/status, else 200; with "never" there it doesn't answer. With `tls` nobody has signed its certificate.
"""
import itertools
import logging
import sys
import threading
from pathlib import Path

from werkzeug.serving import make_server
from werkzeug.wrappers import Request, Response

folder = Path(sys.argv[1])
numbers = itertools.count(1)


@Request.application
def keep(request):
    kept = folder / str(next(numbers))
    kept.mkdir()
    head = "".join(f"{name}: {value}\n" for name, value in sorted(request.headers))
    (kept / "request").write_text(f"{request.method} {request.path} {request.environ['SERVER_PROTOCOL']}\n{head}")
    for name, value in request.form.items():
        (kept / name).write_bytes(value.encode())
    for name, file in request.files.items():
        file.save(kept / name)
        (kept / "filename").write_bytes(file.filename.encode())
    names = [name for name, _ in request.form.items(multi=True)] + list(request.files)
    (kept / "fields").write_text(" ".join(names))
    (kept / "rest").write_bytes(request.get_data())

    status = (folder / "status").read_text().strip() if (folder / "status").exists() else "200"
    if status == "never":
        threading.Event().wait()
    return Response("Thank you.", int(status), {"Location": "/elsewhere"})


logging.disable()
server = make_server("127.0.0.1", 0, keep, threaded=True, ssl_context="adhoc" if "tls" in sys.argv[2:] else None)
threading.Thread(target=server.serve_forever, daemon=True).start()
print(server.server_port, flush=True)
sys.stdin.read()

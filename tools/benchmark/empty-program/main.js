import { app, BrowserWindow, protocol } from 'electron';

/** What every program needs until its window shows something. */
function open() {
  protocol.registerBufferProtocol('app', (_, respond) => respond(Buffer.from('<head></head>Empty')));
  void new BrowserWindow().loadURL('app://bundle/');
}

void app.whenReady().then(open);

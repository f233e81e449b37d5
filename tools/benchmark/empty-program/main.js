import { app, BrowserWindow, protocol } from 'electron';

/** Opens a window with an almost empty page. Every program needs at least this until it shows something. */
function open() {
  protocol.registerBufferProtocol('app', (_, respond) => respond(Buffer.from('<head></head>Empty')));
  void new BrowserWindow().loadURL('app://bundle/');
}

void app.whenReady().then(open);

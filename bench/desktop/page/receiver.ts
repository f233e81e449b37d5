import { decode } from './wire.ts';

/** Runs beside the page, which gets each message as a copy that the browser makes, as in Electron. */
const socket = new WebSocket(self.name);
socket.addEventListener('message', ({ data }: MessageEvent<string>) => postMessage(decode(data)));

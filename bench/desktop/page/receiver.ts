import { decode } from './wire.ts';

/**
 * A worker that receives the program's messages and posts them to the page. So the browser copies each one, as in
 * Electron.
 */
const socket = new WebSocket(self.name);
socket.addEventListener('message', ({ data }: MessageEvent<string>) => postMessage(decode(data)));

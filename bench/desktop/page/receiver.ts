import { decode } from './wire.ts';

// This worker receives the messages from the bench, and posts them to the page. So the browser copies each message as
// Electron does. The worker's name is the address of its socket.
const socket = new WebSocket(self.name);
socket.addEventListener('message', ({ data }: MessageEvent<string>) => postMessage(decode(data)));

import { once } from 'node:events';
import { get, type RequestOptions } from 'node:http';
import { text } from 'node:stream/consumers';
import { beforeAll, expect, it, vi } from 'vitest';
import { WebSocket } from 'ws';
import { app, BrowserWindow, ipcMain, protocol } from './index.ts';
import { pageServer } from './page-server.ts';
import { paths } from './page/messages.ts';
import { decode, encode } from './page/wire.ts';

// Replaces the scripts that the build puts beside the server by their file names.
vi.mock('node:fs/promises', () => ({ readFile: async (path: URL | string) => `${path}`.split('/').at(-1) }));

let window: BrowserWindow;
const requested: string[] = [];

beforeAll(async () => {
  await pageServer.start();
  app.start();
  protocol.registerBufferProtocol('app', ({ url }, respond) => {
    requested.push(url);
    respond(url.endsWith('.html') ? Buffer.from('<html><head><script>') : { error: -6 });
  });
  window = new BrowserWindow({ webPreferences: { preload: '/preload.js' } });
  void window.loadURL('app://bundle/index.html');
});

let lastKey = 0;

/** Connects to the server as the page does. */
async function openPage() {
  const key = `?${++lastKey}`;
  const [socket, receiver] = [paths.fromPage, paths.toPage].map(
    (path) => new WebSocket(pageServer.address.replace('http', 'ws') + path + key),
  ) as [WebSocket, WebSocket];
  const received: unknown[][] = [];
  receiver.on('message', (data) => {
    const message = decode(String(data)) as unknown[];
    if (message[0] === 'send') received.push(message);
    if (message[0] === 'unload') socket.close();
  });
  await Promise.all([once(socket, 'open'), once(receiver, 'open')]);
  return { socket, received, post: (...message: unknown[]) => socket.send(encode(message)) };
}

const circular: Record<string, unknown> = { name: 'loop' };
circular.self = circular;
const values = [
  { text: 'ä€🎮', number: 1.5, list: [1, null, true, { deep: {} }] },
  { missing: undefined, list: [undefined, NaN, -0, Infinity, 12n] },
  { time: new Date(5), map: new Map([[{ key: 1 }, new Set(['x'])]]), expression: /a\/b/gi },
  { bytes: new Uint8Array([0, 255]), words: new Uint16Array([1, 65535]), raw: new Uint8Array([7]).buffer },
  circular,
];

it('delivers everything that can be cloned in both directions, complete and in order', async () => {
  const { received, post } = await openPage();
  const arrived: unknown[] = [];
  ipcMain.on('values', (_event, index, value) => arrived.push([index, value]));
  const expected = Array.from({ length: 600 }, (_, index) => [index, values[index % values.length]]);
  for (const [index, value] of expected) {
    window.webContents.send('values', index, value);
    post('send', 'values', [index, value]);
  }
  await expect.poll(() => [received.length, arrived.length]).toEqual([600, 600]);
  expect(received).toEqual(expected.map((args) => ['send', 'values', args]));
  expect(arrived).toEqual(expected);
});

it('throws at the sender if a value can’t be cloned, with or without a page', async () => {
  const expectErrors = () => {
    for (const value of [() => 1, { act() {} }, new Proxy({}, {}), Symbol('s')])
      expect(() => window.webContents.send('values', value)).toThrow(/could not be cloned/);
  };
  expectErrors();
  await openPage();
  expectErrors();
});

it('has one live page, which the next one replaces', async () => {
  const first = await openPage();
  const second = await openPage();
  window.webContents.send('who');
  await expect.poll(() => second.received).toEqual([['send', 'who', []]]);
  expect(first.received).toEqual([]);
  await expect.poll(() => first.socket.readyState).toBe(WebSocket.CLOSED);
});

const request = (path: string, headers: RequestOptions['headers'] = {}): Promise<string> =>
  new Promise((resolve) => {
    const { port } = new URL(pageServer.address);
    get({ port, path, headers }, (response) => {
      void text(response).then((body) => resolve(`${response.statusCode} ${body}`));
    }).on('error', () => resolve('no answer'));
  });

it('passes paths to the program unchanged, and returns no response for its errors', async () => {
  const unusualPaths = ['/..%2f..%5cx', '/../../etc/passwd', '//a//b?c#d'];
  for (const path of unusualPaths) expect(await request(path)).toBe('no answer');
  expect(requested).toEqual(unusualPaths.map((path) => `app://bundle${path}`));
});

it('puts the preload script first in the page, and refuses requests of other sites', async () => {
  const page = /^200 <html><head><script>[^<]*\npage\.js\n[^<]*\npreload\.js\n[^<]*<\/script><script>$/;
  expect(await request('/')).toMatch(page);
  expect(await request('/index.html')).toMatch(page);
  expect(await request('/', { host: 'elsewhere.example' })).toMatch(/^403/);
  expect(await request('/', { origin: 'https://elsewhere.example' })).toMatch(/^403/);
});

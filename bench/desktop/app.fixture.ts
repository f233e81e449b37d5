import { app, BrowserWindow } from './index.ts';
import { system } from './system.ts';

// A program that tells its life on standard output. It refuses to close once.
const say = (...words: unknown[]): void => void process.stdout.write(`${words.join(' ')}\n`);

system.userData = process.argv[2]!;
const isFirst = app.requestSingleInstanceLock();
say(isFirst ? 'first' : 'not alone');
if (!isFirst) app.quit();

app.on('second-instance', (_event, argv: string[], folder: string) =>
  say('second start', argv.at(-1), folder),
);
for (const name of ['window-all-closed', 'before-quit', 'will-quit', 'quit']) app.on(name, () => say(name));
app.on('ready', () => {
  if (!isFirst) return;
  const window = new BrowserWindow();
  window.once('close', (event) => event.preventDefault());
  window.on('close', () => say('close')).on('closed', () => say('closed'));
  say('open');
});
process.stdin.on('data', () => app.quit());
setInterval(() => undefined, 1000);
app.start();

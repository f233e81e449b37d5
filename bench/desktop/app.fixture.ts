import { app, BrowserWindow } from './index.ts';
import { system } from './system.ts';

// A minimal program that prints its lifecycle events to standard output. It refuses to close once.
const print = (...words: unknown[]): void => void process.stdout.write(`${words.join(' ')}\n`);

system.userData = process.argv[2]!;
const isFirst = app.requestSingleInstanceLock();
print(isFirst ? 'first' : 'not alone');
if (!isFirst) app.quit();

app.on('second-instance', (_event, argv: string[], folder: string) =>
  print('second start', argv.at(-1), folder),
);
for (const name of ['window-all-closed', 'before-quit', 'will-quit', 'quit']) app.on(name, () => print(name));
app.on('ready', () => {
  if (!isFirst) return;
  const window = new BrowserWindow();
  window.once('close', (event) => event.preventDefault());
  window.on('close', () => print('close')).on('closed', () => print('closed'));
  print('open');
});
process.stdin.on('data', () => app.quit());
setInterval(() => undefined, 1000);
app.start();

import { app, BrowserWindow } from './index.ts';
import { system } from './system.ts';

// A minimal program, which `app.test.ts` starts several times with the same data folder. It prints the events of its
// lifecycle for the test, and quits on any input. Its window refuses to close the first time.

const print = (...words: unknown[]): void => void process.stdout.write(`${words.join(' ')}\n`);

const [, , userData] = process.argv;
system.userData = userData!;
const isFirstInstance = app.requestSingleInstanceLock();
print(isFirstInstance ? 'first' : 'not alone');
if (!isFirstInstance) app.quit();

app.on('second-instance', (_event, argv: string[], folder: string) => {
  const lastArgument = argv.at(-1);
  print('second start', lastArgument, folder);
});
for (const name of ['window-all-closed', 'before-quit', 'will-quit', 'quit']) app.on(name, () => print(name));
app.on('ready', () => {
  if (!isFirstInstance) return;
  const window = new BrowserWindow();
  window.once('close', (event) => event.preventDefault());
  window.on('close', () => print('close')).on('closed', () => print('closed'));
  print('open');
});
process.stdin.on('data', () => app.quit());
// Keeps the process running.
setInterval(() => undefined, 1000);
app.start();

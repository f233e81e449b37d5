// @ts-check
// Node and Electron load this with their flag -r, so it is plain JavaScript.
const { execFile } = process.getBuiltinModule('node:child_process');
const { Socket } = process.getBuiltinModule('node:net');
const { promisify } = process.getBuiltinModule('node:util');
const { isMainThread } = process.getBuiltinModule('node:worker_threads');

const run = promisify(execFile);

/** Long enough to save and close after the first signal; the next one is an order. */
const EVERY = 2000;

/** Whoever asked for this process. npm, its shell and run.mjs stand between the two and only pass the wish on. */
async function findStarters() {
  const found = [process.ppid];
  try {
    for (;;) {
      const { stdout } = await run('ps', ['-o', 'ppid=,args=', '-p', `${found.at(-1)}`]);
      const [parent = '', ...command] = stdout.trim().split(/\s+/);
      if (!/^npm |\btools\/run\.mjs\b/.test(command.join(' '))) return found;
      found.push(Number(parent));
    }
  } catch {
    return found;
  }
}

/** @param {number} id */
function isThere(id) {
  try {
    return process.kill(id, 0);
  } catch (error) {
    return /** @type {NodeJS.ErrnoException} */ (error).code !== 'ESRCH';
  }
}

async function watchStarters() {
  const starters = await findStarters();
  // With its output in a file it was sent into the background, where it outlives the shell.
  if (!(process.stdout instanceof Socket)) starters.pop();
  setInterval(() => {
    if (!starters.every(isThere)) process.kill(process.pid, 'SIGTERM');
  }, EVERY).unref();
}

// Every thread of the program loads this, too.
if (isMainThread) void watchStarters();

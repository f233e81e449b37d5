// @ts-check

// Ends this process when the one that asked for it has ended. Node and Electron load this file with their flag -r, so
// it's plain JavaScript.
const { execFile } = process.getBuiltinModule('node:child_process');
const { Socket } = process.getBuiltinModule('node:net');
const { promisify } = process.getBuiltinModule('node:util');
const { isMainThread } = process.getBuiltinModule('node:worker_threads');

const run = promisify(execFile);

/**
 * How often to check, in ms. Each check may send a signal. The program needs time to save and close after the first
 * one, as the second one ends it at once.
 */
const CHECK_INTERVAL = 2000;

/**
 * Finds the ids of this process's parent and, if that is npm, its shell or run.mjs, of the parents above. The last one
 * is the process that asked for the program: the others only passed the request on.
 */
async function findStarters() {
  const starters = [process.ppid];
  try {
    for (;;) {
      const { stdout } = await run('ps', ['-o', 'ppid=,args=', '-p', `${starters.at(-1)}`]);
      const [parent = '', ...command] = stdout.trim().split(/\s+/);
      if (!/^npm |\btools\/run\.mjs\b/.test(command.join(' '))) return starters;
      starters.push(Number(parent));
    }
  } catch {
    return starters;
  }
}

/** @param {number} id */
function isRunning(id) {
  try {
    return process.kill(id, 0);
  } catch (error) {
    return /** @type {NodeJS.ErrnoException} */ (error).code !== 'ESRCH';
  }
}

async function watchStarters() {
  const starters = await findStarters();
  // If its output goes to a file, the program runs in the background, and may outlive the shell that asked for it.
  if (!(process.stdout instanceof Socket)) starters.pop();
  setInterval(() => {
    if (!starters.every(isRunning)) process.kill(process.pid, 'SIGTERM');
  }, CHECK_INTERVAL).unref();
}

// Worker threads load this file, too, but one check is enough for the process.
if (isMainThread) void watchStarters();

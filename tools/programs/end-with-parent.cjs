// @ts-check

// Ends this process when its parent has ended, or the shell where the command came from. Node and Electron load this
// file with their flag -r.
const { execFile } = process.getBuiltinModule('node:child_process');
const { Socket } = process.getBuiltinModule('node:net');
const { promisify } = process.getBuiltinModule('node:util');
const { isMainThread } = process.getBuiltinModule('node:worker_threads');

const run = promisify(execFile);

/**
 * The time between two checks of the parent, in ms. After a check has sent a signal, the program needs time to save:
 * the next signal ends it at once.
 */
const CHECK_INTERVAL = 2000;

/**
 * Returns the ids of the parent, of its parent, and so on, up to the process where the command came from, such as a
 * shell. Those between only start other programs: npm and run.mjs.
 */
async function findAncestors() {
  const ancestors = [process.ppid];
  try {
    for (;;) {
      const { stdout } = await run('ps', ['-o', 'ppid=,args=', '-p', `${ancestors.at(-1)}`]);
      const [parentId = '', ...command] = stdout.trim().split(/\s+/);
      const onlyPassesOn = /^npm |\btools\/run\.mjs\b/.test(command.join(' '));
      if (!onlyPassesOn) return ancestors;
      ancestors.push(Number(parentId));
    }
  } catch {
    // Without the command `ps`, as on Windows, only the parent is known.
    return ancestors;
  }
}

/** @param {number} processId */
function isRunning(processId) {
  try {
    // Signal 0 is never sent: this only checks the process.
    return process.kill(processId, 0);
  } catch (error) {
    // Other errors mean that the process is running, but belongs to another user.
    return /** @type {NodeJS.ErrnoException} */ (error).code !== 'ESRCH';
  }
}

async function watchAncestors() {
  const ancestors = await findAncestors();
  // With its output in a file, the program runs in the background, and may outlive the shell.
  const isInBackground = !(process.stdout instanceof Socket);
  if (isInBackground) ancestors.pop();
  setInterval(() => {
    if (!ancestors.every(isRunning)) process.kill(process.pid, 'SIGTERM');
  }, CHECK_INTERVAL).unref();
}

// Worker threads load this file, too.
if (isMainThread) void watchAncestors();

// @ts-check
// Node and Electron load this with their flag -r, so it is plain JavaScript.
const { execFileSync } = process.getBuiltinModule('node:child_process');
const { Socket } = process.getBuiltinModule('node:net');

/** Long enough to save and close after the first signal; the next one is an order. */
const EVERY = 2000;

/** Whoever asked for this process. npm, its shell and run.mjs stand between the two and only pass the wish on. */
function findStarters() {
  const found = [process.ppid];
  try {
    for (;;) {
      const line = execFileSync('ps', ['-o', 'ppid=,args=', '-p', `${found.at(-1)}`], { encoding: 'utf8' });
      const [parent = '', ...command] = line.trim().split(/\s+/);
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

const starters = findStarters();
// With its output in a file it was sent into the background, where it outlives the shell.
if (!(process.stdout instanceof Socket)) starters.pop();

setInterval(() => {
  if (!starters.every(isThere)) process.kill(process.pid, 'SIGTERM');
}, EVERY).unref();

// @ts-check
// Plain JavaScript, because it runs before the packages that understand TypeScript are there.
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const [tool = '', ...args] = process.argv.slice(2);

/** @param {string} file */
const packagesIn = (file) => Object.entries(JSON.parse(readFileSync(`${root}/${file}`, 'utf8')).packages);

/** npm lists what it installed in a second lock file; an interrupted install leaves none. */
function isInstalled() {
  try {
    const installed = new Map(packagesIn('node_modules/.package-lock.json'));
    return packagesIn('package-lock.json').every(([path, { version, optional }]) => {
      const found = installed.get(path);
      return path === '' || (found ? found.version === version : optional === true);
    });
  } catch {
    return false;
  }
}

function install() {
  console.error('Installing packages …');
  const { status, stdout, stderr } = spawnSync('npm ci', { cwd: root, shell: true, encoding: 'utf8' });
  if (status === 0) return;
  console.error(`${stdout}${stderr}\nThe packages could not be installed.`);
  process.exit(status ?? 130);
}

const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Node 20.19 or newer is needed; this is ${process.versions.node}.`);
  process.exit(1);
}
if (!isInstalled()) install();
process.chdir(root);

const { register } = await import('tsx/esm/api');
register();
const { default: run } = await import(`./commands/${tool}.ts`);
process.exitCode = await run(args);

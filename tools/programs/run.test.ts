import { expect, it } from 'vitest';
import { runCommand } from './run.ts';

it('shows the developer all letters of a command’s output, also if their bytes arrive separately', async () => {
  const script = `
    process.stdout.write(Buffer.of(0xc3));
    setTimeout(() => process.stdout.write(Buffer.of(0xbc)), 100);
  `;
  expect(await runCommand(process.execPath, ['-e', script])).toEqual({ code: 0, output: 'ü' });
});

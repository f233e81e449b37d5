import { mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { fingerprint } from './freshness.ts';

it('notices for the developer which parts to build again: after a source file was edited, added, renamed or deleted', () => {
  const folder = mkdtempSync(join(tmpdir(), 'velkora-sources-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = (name: string): string => join(folder, name);
  mkdirSync(path('deep'));
  writeFileSync(path('deep/a.ts'), 'a');

  const edits: [name: string, edit: () => void, isNoticed: boolean][] = [
    ['nothing', () => {}, false],
    ['edit', () => writeFileSync(path('deep/a.ts'), 'longer'), true],
    ['add', () => writeFileSync(path('b.ts'), 'b'), true],
    ['rename', () => renameSync(path('b.ts'), path('c.ts')), true],
    ['delete', () => rmSync(path('c.ts')), true],
    ['add a test', () => writeFileSync(path('a.test.ts'), ''), false],
  ];
  let before = fingerprint([folder]);
  for (const [name, edit, isNoticed] of edits) {
    edit();
    const after = fingerprint([folder]);
    expect(after !== before, name).toBe(isNoticed);
    before = after;
  }
});

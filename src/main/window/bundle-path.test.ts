import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { resolveBundlePath } from './bundle-path.ts';

const folder = join('/', 'program', 'app');

describe('resolveBundlePath', () => {
  it.each([
    ['', 'index.html'],
    ['/', 'index.html'],
    ['/%2F', 'index.html'],
    ['/static/..%2F', 'index.html'],
    ['/index.html?a=/../x#b', 'index.html'],
    ['/static//common///a%20b%23.svg', 'static/common/a b#.svg'],
    ['/static/x%2F..%2Fa.png', 'static/a.png'],
    ['/../../a.png', 'a.png'],
    ['/..a/...b.png', '..a/...b.png'],
  ])('finds %j at %s', (path, file) => {
    expect(resolveBundlePath(`app://bundle${path}`, folder)).toBe(join(folder, file));
  });

  it.each([
    'app://bundle/..%2Fsecret',
    'app://bundle/%2F..%2Fsecret',
    'app://bundle/static/..%2F%2e%2e%2Fsecret',
    'app://bundle/..%5Csecret',
    'app://bundle/%5C..%5Csecret',
    'app://bundle/static/..%5C..%5Csecret',
    'app://bundle/a%5Cb/..%2F..%2Fsecret',
    'app://bundle/a%00.png',
    'app://bundle/a%.png',
    'app://bundle/%C3.png',
    'app://elsewhere/index.html',
    'file:///etc/passwd',
    'nonsense',
  ])('refuses %s', (address) => {
    expect(() => resolveBundlePath(address, folder)).toThrow();
  });
});

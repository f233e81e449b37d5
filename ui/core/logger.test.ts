// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { RendererLogger, safeJson } from './logger.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), versions: {} } }));
vi.mock('./platform.ts', () => ({ bridge }));

vi.spyOn(console, 'warn').mockImplementation(() => {});
vi.spyOn(console, 'log').mockImplementation(() => {});
const logger = new RendererLogger();

const written = (): [level: string, line: string][] =>
  bridge.send.mock.calls.map(([, { level, items }]) => [level, items.join(' ')]);

beforeEach(() => void bridge.send.mockClear());

it('writes any value as JSON', () => {
  const shared = { x: 1 };
  const cycle: Record<string, unknown> = { name: 'a' };
  cycle.self = cycle;
  const error = Object.assign(new TypeError('broken'), { stack: 'at a' });

  expect(safeJson(cycle)).toBe('{"name":"a","self":"[Circular]"}');
  expect(safeJson([shared, shared])).toBe('[{"x":1},"[Circular]"]');
  expect(safeJson({ error })).toBe('{"error":{"name":"TypeError","message":"broken","stack":"at a"}}');
  expect(safeJson({ big: 1n })).toMatch(/^\[Unserializable: .*BigInt/);
});

it('logs console warnings with the page’s address, and nothing below the chosen level', () => {
  console.log('not for the file');
  console.warn('careful', { a: null }, 3);
  logger.setLevel('warn');
  logger.setLevel('no such level');
  logger.addLog('info', ['dropped']);
  logger.addLog('warn', ['kept']);
  expect(written()).toEqual([
    ['warn', `careful {"a":null} 3 ${location.href}`],
    ['warn', `kept ${location.href}`],
  ]);
});

it('distinguishes a picture that did not load from an error in a script', () => {
  const picture = document.body.appendChild(document.createElement('img'));
  picture.id = 'cover';
  picture.dispatchEvent(new Event('error'));
  const svgImage = document.createElementNS('http://www.w3.org/2000/svg', 'image');
  svgImage.setAttribute('href', 'static/Cover.svg');
  document.body.appendChild(svgImage).dispatchEvent(new Event('error'));
  window.dispatchEvent(new ErrorEvent('error', { message: 'broken' }));
  const [pictureError, svgImageError, scriptError, ...otherLines] = written();
  expect(pictureError![1]).toContain('{"type":"resource-load-error","target":{"tagName":"IMG","id":"cover"');
  expect(svgImageError![1]).toContain('"href":"static/Cover.svg"');
  expect(scriptError![1]).toContain('{"type":"script-error","message":"broken"');
  expect(otherLines).toEqual([]);
});

it('survives a bridge that fails', () => {
  bridge.send.mockImplementationOnce(() => {
    throw new Error('gone');
  });
  expect(() => logger.addLog('error', ['lost'])).not.toThrow();
});

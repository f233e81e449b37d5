import { expect, it } from 'vitest';
import { ControlError, type ControlRoute } from './route.ts';
import { startControl } from './server.ts';

const routes: ControlRoute[] = [
  { method: 'POST', pattern: '/things/ID/parts/SLOT', handle: (request) => request },
  { method: 'DELETE', pattern: '/things/ID', handle: () => undefined },
  {
    method: 'GET',
    pattern: '/things/ID',
    handle: ({ id }) => {
      throw new ControlError(404, `no ${id}`);
    },
  },
];

it('answers every request with JSON and a status that says what is wrong', async () => {
  const address = await startControl(routes);
  const part = '/things/a%2Fb/parts/1';
  const cases: [method: string, path: string, body: string | undefined, status: number, answer: unknown][] = [
    ['POST', part, '{"x":[1]}', 200, { id: 'a/b', slot: '1', body: { x: [1] } }],
    ['POST', part, undefined, 200, { id: 'a/b', slot: '1', body: {} }],
    ['DELETE', '/things/1', undefined, 200, {}],
    ['GET', '/things/1', undefined, 404, { error: 'no 1' }],
    ['GET', '/thing', undefined, 404, { error: 'There is no /thing' }],
    ['POST', '/things/1', '{}', 405, { error: '/things/1 takes DELETE, GET' }],
    ['DELETE', '/things/%', undefined, 400, { error: '/things/% is not encoded as a URL' }],
    ['POST', part, '{"x"', 400, { error: 'The body must be a JSON object' }],
    ['POST', part, '[]', 400, { error: 'The body must be a JSON object' }],
    ['POST', part, ' '.repeat(1_000_001), 413, { error: 'A body has at most 1000000 characters' }],
  ];
  for (const [method, path, body, status, answer] of cases) {
    const response = await fetch(address + path, { method, body });
    expect([response.status, await response.json()], `${method} ${path}`).toEqual([status, answer]);
  }
  const foreign = await fetch(address, { headers: { origin: 'https://elsewhere.example' } });
  expect(foreign.status).toBe(403);
});

import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { isForeign, listen } from '../local-server.ts';
import { ControlError, type ControlRequest, type ControlRoute } from './route.ts';

const bodyLimit = 1_000_000;

async function readBody(request: IncomingMessage): Promise<ControlRequest['body']> {
  let text = '';
  for await (const chunk of request.setEncoding('utf8')) {
    text += chunk;
    if (text.length > bodyLimit) throw new ControlError(413, `A body has at most ${bodyLimit} characters`);
  }
  try {
    const body: unknown = JSON.parse(text || '{}');
    if (typeof body === 'object' && body !== null && !Array.isArray(body))
      return body as ControlRequest['body'];
  } catch {
    // Told below, as any other unfit body.
  }
  throw new ControlError(400, 'The body must be a JSON object');
}

/** What stands in the pattern's places, when the path fits it. */
function match(pattern: string, path: string): Pick<ControlRequest, 'id' | 'slot'> | undefined {
  const steps = path.split('/');
  const places = { ID: '', SLOT: '' };
  const parts = pattern.split('/');
  const fits = parts.every((part, index) => {
    const step = steps[index] ?? '';
    if (!(part in places)) return part === step;
    places[part as keyof typeof places] = step;
    return step !== '';
  });
  if (!fits || parts.length !== steps.length) return undefined;
  try {
    return { id: decodeURIComponent(places.ID), slot: decodeURIComponent(places.SLOT) };
  } catch {
    throw new ControlError(400, `${path} is not encoded as a URL`);
  }
}

async function answer(routes: ControlRoute[], request: IncomingMessage): Promise<unknown> {
  if (isForeign(request)) throw new ControlError(403, 'Only for this machine’s own programs');
  const [path = ''] = (request.url ?? '').split('?');
  const found = routes.flatMap((route) => {
    const places = match(route.pattern, path);
    return places ? [{ route, places }] : [];
  });
  if (found.length === 0) throw new ControlError(404, `There is no ${path}`);
  const fitting = found.find(({ route }) => route.method === request.method);
  if (!fitting) {
    const methods = found.map(({ route }) => route.method).join(', ');
    throw new ControlError(405, `${path} takes ${methods}`);
  }
  return fitting.route.handle({ ...fitting.places, body: await readBody(request) });
}

async function respond(routes: ControlRoute[], request: IncomingMessage, response: ServerResponse) {
  let status = 200;
  let result: unknown;
  try {
    result = (await answer(routes, request)) ?? {};
  } catch (error) {
    status = error instanceof ControlError ? error.status : 500;
    result = { error: error instanceof Error ? error.message : String(error) };
  }
  response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(result));
}

/** Opens the port that tests and developers act through, and returns its address. */
export const startControl = (routes: ControlRoute[]): Promise<string> =>
  listen(createServer((request, response) => void respond(routes, request, response)));

import type { BenchProgram } from '../programs/bench-program.ts';

export interface Controller {
  id: string;
  path: string;
}

export async function ask<Answer>({ control }: BenchProgram, path: string, body?: object): Promise<Answer> {
  const response = await fetch(control + path, { method: body ? 'POST' : 'GET', body: JSON.stringify(body) });
  return (await response.json()) as Answer;
}

export const plugged = (program: BenchProgram): Promise<Controller[]> => ask(program, '/controllers');

/** Asks for a part of a controller, or changes it. */
export const askController = <Answer>(
  program: BenchProgram,
  { id }: Controller,
  part: string,
  body?: object,
): Promise<Answer> => ask(program, `/controllers/${encodeURIComponent(id)}/${part}`, body);

/** The reports that have changed the controller's images. */
export async function writes(
  program: BenchProgram,
  controller: Controller,
): Promise<{ time: number; bytes: string }[]> {
  const log = await askController<{ reports: { time: number; bytes: string }[] }>(program, controller, 'log');
  return log.reports.filter(({ bytes }) => bytes.startsWith('0f03'));
}

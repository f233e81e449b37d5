import type { ControlRoute } from '../control/route.ts';
import { flag, integer, readBody, text, wordOf } from '../control/read-body.ts';
import { setLogServiceFault, uploads, type LogServiceFault } from './log-service.ts';
import { endings, offerRelease, type ReleaseOffer } from './release-host.ts';

export const serviceRoutes: ControlRoute[] = [
  {
    method: 'POST',
    pattern: '/desktop/release',
    handle({ body }) {
      const offer = readBody<ReleaseOffer>(body, {
        version: text,
        notes: text,
        damaged: flag,
        ending: wordOf(endings),
        withdrawn: flag,
        unreachable: flag,
        installer: text,
      });
      offerRelease(offer);
    },
  },
  { method: 'GET', pattern: '/desktop/uploads', handle: () => uploads },
  {
    method: 'POST',
    pattern: '/desktop/uploads',
    handle: ({ body }) =>
      setLogServiceFault(
        readBody<LogServiceFault>(body, { status: integer(200, 599), body: text, silent: flag }),
      ),
  },
];

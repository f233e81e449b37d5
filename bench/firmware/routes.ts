import { chips, keyTypes } from '#main/devices/catalogue/package-variants.ts';
import type { ControlRoute } from '../control/route.ts';
import { integer, readBody, text, wordOf } from '../control/read-body.ts';
import { drives, endings, plugInDrive, unplugDrive, type DriveRequest } from './drives.ts';
import { installedPackages } from './updates.ts';

export const driveRoutes: ControlRoute[] = [
  {
    method: 'GET',
    pattern: '/drives',
    handle: () => ({ drives: drives(), takenFiles: installedPackages }),
  },
  {
    method: 'POST',
    pattern: '/drives',
    handle({ body }) {
      const request = readBody<DriveRequest>(body, {
        model: text,
        mode: text,
        keyType: wordOf(keyTypes),
        chip: wordOf(chips),
        ending: wordOf(endings),
        at: integer(0, 100),
        ret: integer(-1000, -1),
      });
      return plugInDrive({ model: '', ...request });
    },
  },
  { method: 'DELETE', pattern: '/drives/ID', handle: ({ id }) => unplugDrive(id) },
];

import type { PlainRecord } from '#common/plain-data.ts';
import type { ResetName } from '#common/records/profile.ts';
import type { OperationResult } from '#common/records/reports.ts';
import { rendererIpc } from '../messages/renderer-ipc.ts';
import { memberAt, openPlace, type ProfilePlace } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { merged, placedAt } from '../utils/plain-records.ts';
import {
  defaultAnimation,
  defaultLights,
  defaultSettings,
  type KeyFrameLights,
} from './lights/key-frame-lights.ts';
import { lightModels } from './lights/light-models.ts';
import { wayOf } from './member.ts';

type OpenPlace = NonNullable<ReturnType<typeof openPlace>>;

/** What the lights of the open slot are set back to, where those of all slots are kept together. */
function lightsOf(lights: ProfilePlace, { slot }: OpenPlace): PlainRecord | undefined {
  const row = lightModels[store.getters.getCurrentDevice!.productType as keyof typeof lightModels];
  if (row && 'animations' in row) {
    const { ConfigIndex } = (memberAt(lights, 'Light') ?? defaultLights) as KeyFrameLights;
    return { Light: { ...defaultSettings, [`Animation${ConfigIndex}`]: defaultAnimation } };
  }
  if (!row?.profile) return undefined;
  const parts = Object.values(row.members).map((member) => placedAt(wayOf(member, slot), member.otherwise));
  return parts.reduce((all, part) => merged(all, part) as PlainRecord, {});
}

/** Sets back these sections of the open slot, or without any all that it has, wherever that is kept. */
export function resetSections(...names: ResetName[]): Promise<OperationResult>[] {
  const place = openPlace();
  if (!place) return [];
  const together = { ...place, slot: 'Light' } as const;
  const lights = !names.length || names.includes('Light') ? lightsOf(together, place) : undefined;
  const own = lights ? names.filter((name) => name !== 'Light') : names;
  return [
    ...(own.length || !names.length ? [rendererIpc.resetProfile(place, own)] : []),
    ...(lights ? [rendererIpc.resetProfile(together, lights)] : []),
  ];
}

import { isRecord } from '#common/plain-data.ts';
import type { FirmwarePackage } from '#common/records/device.ts';
import { isVersion } from '#common/versions.ts';
import { log } from '../../support/log.ts';
import { modelTable } from './model-table.ts';

/** Nothing outside the folder for packages. */
const PACKAGE = /^packages\/[^\\/:%]+\.(ufw|bin|dat)$/;

type Offer = Pick<FirmwarePackage, 'Type' | 'Version' | 'Path'>;

const isOffer = (value: unknown): value is Offer =>
  isRecord(value) && isVersion(value.Version) && typeof value.Path === 'string' && PACKAGE.test(value.Path);

/** What the maker offers for a model by now. It comes from outside, so only what it can rightly hold is taken. */
function offersFor(model: string, rows: readonly unknown[]): Offer[] {
  const row = rows.find((row) => isRecord(row) && row.Model === model);
  const offers = isRecord(row) ? [row.PackedFirmware].flat() : [];
  const sound = offers.filter(isOffer);
  if (sound.length < offers.length) log.warn('remote firmware left out', model);
  return sound;
}

/** Notes with each model's packages what there is of the same type. The program's own files stay what counts. */
export function noteRemoteFirmware(rows: readonly unknown[]): void {
  for (const { Model, PackedFirmware } of modelTable) {
    const offers = offersFor(Model, rows);
    for (const own of [PackedFirmware].flat()) {
      const offer = offers.find(({ Type }) => Type === own.Type);
      if (offer) Object.assign(own, { RemoteVersion: offer.Version, RemotePath: offer.Path });
    }
  }
}

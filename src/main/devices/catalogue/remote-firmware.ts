import { isRecord } from '#common/plain-data.ts';
import type { FirmwarePackage } from '#common/records/device.ts';
import { isVersion } from '#common/versions.ts';
import { log } from '../../support/log.ts';
import { modelTable } from './model-table.ts';

/** Matches paths in the folder for packages, and none outside it. */
const PACKAGE_PATH = /^packages\/[^\\/:%]+\.(ufw|bin|dat)$/;

type Offer = Pick<FirmwarePackage, 'Type' | 'Version' | 'Path'>;

const isOffer = (value: unknown): value is Offer =>
  isRecord(value) &&
  isVersion(value.Version) &&
  typeof value.Path === 'string' &&
  PACKAGE_PATH.test(value.Path);

/**
 * The packages that the maker's server offers for a model. Invalid ones are dropped, as the data comes from outside.
 */
function offersFor(model: string, rows: readonly unknown[]): Offer[] {
  const row = rows.find((row) => isRecord(row) && row.Model === model);
  const offers = isRecord(row) ? [row.PackedFirmware].flat() : [];
  const validOffers = offers.filter(isOffer);
  if (validOffers.length < offers.length) log.warn('remote firmware left out', model);
  return validOffers;
}

/**
 * Adds version and path of each offer to the model's own package of the same type. Updates still use the own package.
 */
export function noteRemoteFirmware(rows: readonly unknown[]): void {
  for (const { Model, PackedFirmware } of modelTable) {
    const offers = offersFor(Model, rows);
    for (const ownPackage of [PackedFirmware].flat()) {
      const offer = offers.find(({ Type }) => Type === ownPackage.Type);
      if (offer) Object.assign(ownPackage, { RemoteVersion: offer.Version, RemotePath: offer.Path });
    }
  }
}

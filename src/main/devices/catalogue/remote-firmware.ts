import { isPlainObject } from '#common/plain-data.ts';
import type { FirmwarePackage } from '#common/records/device.ts';
import { isVersion } from '#common/versions.ts';
import { log } from '../../support/log.ts';
import { modelTable } from './model-table.ts';

/** Matches the path of a package, and no path that leads out of the folder for packages. */
const PACKAGE_PATH = /^packages\/[^\\/:%]+\.(ufw|bin|dat)$/;

/** A firmware package on the maker's server. */
type Offer = Pick<FirmwarePackage, 'Type' | 'Version' | 'Path'>;

/** True if this data from the server describes a package, with a valid version and path. */
const isOffer = (value: unknown): value is Offer =>
  isPlainObject(value) &&
  isVersion(value.Version) &&
  typeof value.Path === 'string' &&
  PACKAGE_PATH.test(value.Path);

/** The valid firmware packages that the server offers for a model. `rows` is the server's list of models. */
function offersFor(model: string, rows: readonly unknown[]): Offer[] {
  const modelRow = rows.find((row) => isPlainObject(row) && row.Model === model);
  const offers = isPlainObject(modelRow) ? [modelRow.PackedFirmware].flat() : [];
  const validOffers = offers.filter(isOffer);
  if (validOffers.length < offers.length) log.warn('remote firmware left out', model);
  return validOffers;
}

/**
 * Adds the version that the maker's server offers, and its path, to each model's packages. Both are only for
 * information: updates still use the package that came with the program. `rows` is the server's list of models.
 */
export function addRemoteVersions(rows: readonly unknown[]): void {
  for (const { Model, PackedFirmware } of modelTable) {
    const offers = offersFor(Model, rows);
    for (const ownPackage of [PackedFirmware].flat()) {
      const offer = offers.find(({ Type }) => Type === ownPackage.Type);
      // Changes the package in the catalogue itself, though its type is read-only.
      if (offer) Object.assign(ownPackage, { RemoteVersion: offer.Version, RemotePath: offer.Path });
    }
  }
}

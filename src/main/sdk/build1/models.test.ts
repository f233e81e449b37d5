import { expect, it } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import { z8MPro } from './models.ts';

it.each([
  ['Wireless', '1.1.3', '0250917', 'MustUpdateDongleFirst'],
  ['Wireless', '1.1.3', '0250917A', undefined],
  ['Wireless', '1.1.2', '0250916A', undefined],
  ['Wired', '1.1.9', '', undefined],
])('a Z8MPro, %s, with %s behind a receiver with "%s": %s', (mode, fwVersion, dongleVersion, message) => {
  const record = { mode, fwVersion, dongleVersion, dfuPackageInfo: {} } as DeviceRecord;
  z8MPro.completeRecord!(record, {} as never);
  expect(record.dfuPackageInfo).toEqual(
    message ? { mustUpdateFirst: true, TipsText: message, FallbackType: 'Update' } : {},
  );
});

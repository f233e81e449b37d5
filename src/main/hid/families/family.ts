import type { PlainRecord } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { LightProfile, Profile, Slot } from '#common/records/profile.ts';
import type { ImageResolver } from '../images/image-codec.ts';
import type { InputModel } from '../../drivers/input/input-model.ts';
import type { Protocol } from '../protocol/protocol.ts';
import type { ImageResets } from '../images/resets.ts';
import type { ClipboardFormat } from '../../drivers/clipboard/profile-clipboard-service.ts';

/** What a family of controllers has of its own. */
export interface RawHidFamily {
  /** Names the driver in the log. */
  readonly name: string;
  readonly protocol: Protocol;
  readonly profiles: ImageResolver<Profile>;
  readonly lights: ImageResolver<LightProfile>;
  readonly input: InputModel;
  readonly resets: ImageResets;
  /** The page that switches the polling rate waits until such a controller is back. */
  readonly restartsForReportRate?: true;
  /** Adds to the device's record before it is announced. */
  readonly complete?: (record: DeviceRecord) => void;
  /** Absent where profiles don't travel through the clipboard. */
  readonly clipboard?: ClipboardFormat;
}

export const resolverOf = (family: RawHidFamily, slot: Slot): ImageResolver<PlainRecord> =>
  (slot === 'Light' ? family.lights : family.profiles) as unknown as ImageResolver<PlainRecord>;

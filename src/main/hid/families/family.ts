import type { PlainRecord } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { LightProfile, Profile, Slot } from '#common/records/profile.ts';
import type { ImageResolver } from '../images/image-codec.ts';
import type { InputModel } from '../../drivers/input/input-model.ts';
import type { Protocol } from '../protocol/protocol.ts';
import type { ImageResets } from '../images/resets.ts';
import type { ClipboardFormat } from '../../drivers/clipboard/profile-clipboard-service.ts';

/** Describes a family of controllers that store their profiles as images. */
export interface RawHidFamily {
  /** The name of the driver in the log. */
  readonly name: string;
  readonly protocol: Protocol;
  readonly profiles: ImageResolver<Profile>;
  readonly lights: ImageResolver<LightProfile>;
  readonly input: InputModel;
  readonly resets: ImageResets;
  /** The controller restarts when its polling rate is switched. The page waits until it is loaded again. */
  readonly restartsForReportRate?: true;
  /** Completes the device's record before the program hears of it. */
  readonly complete?: (record: DeviceRecord) => void;
  /** Undefined if profiles can't be copied through the clipboard. */
  readonly clipboard?: ClipboardFormat;
}

/** Converts the images of a slot. */
export const resolverOf = (family: RawHidFamily, slot: Slot): ImageResolver<PlainRecord> =>
  (slot === 'Light' ? family.lights : family.profiles) as unknown as ImageResolver<PlainRecord>;

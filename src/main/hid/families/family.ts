import type { PlainObject } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { LightProfile, Profile, Slot } from '#common/records/profile.ts';
import type { ImageResolver } from '../images/image-codec.ts';
import type { InputModel } from '../../drivers/input/input-model.ts';
import type { Protocol } from '../protocol/protocol.ts';
import type { ImageResets } from '../images/resets.ts';
import type { ClipboardFormat } from '../../drivers/clipboard/profile-clipboard-service.ts';

/** Describes a family of controllers that store their profiles as images. */
export interface RawHidFamily {
  /** The name that the log shows for the family's driver. */
  readonly name: string;
  readonly protocol: Protocol;
  readonly profiles: ImageResolver<Profile>;
  readonly lights: ImageResolver<LightProfile>;
  readonly input: InputModel;
  readonly resets: ImageResets;
  /** True if a controller restarts to switch its polling rate. The page then waits until the controller is back. */
  readonly restartsForReportRate?: true;
  /** Adds what the device record still lacks after the controller was read, such as its firmware package. */
  readonly completeRecord?: (record: DeviceRecord) => void;
  /** How profiles are copied as text. Undefined if profiles of this family can't be copied. */
  readonly clipboard?: ClipboardFormat;
}

export const resolverOf = (family: RawHidFamily, slot: Slot): ImageResolver<PlainObject> =>
  (slot === 'Light' ? family.lights : family.profiles) as unknown as ImageResolver<PlainObject>;

import { rowsFor } from '#common/models.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';

interface MotorModel {
  /** The section of the profile that a reset of the page resets. */
  resetSection: 'Motors' | 'BasicInfo';
  /** In ms: how often the vibration is sent while the player tries it out. */
  sendInterval: number;
}

const direct: MotorModel = { resetSection: 'Motors', sendInterval: 10 };
/** Driven through the native library. */
const native: MotorModel = { resetSection: 'BasicInfo', sendInterval: 40 };

export const motorModels = rowsFor<ModelWith<'motors'>, MotorModel>({
  V6: direct,
  H5ProCE: direct,
  Z9Pro: native,
  Z8MPro: native,
  Z8M2: native,
  P6S: native,
  Z9XS: native,
});

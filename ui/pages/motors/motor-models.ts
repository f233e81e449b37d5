import { modelTableFor } from '#common/models.ts';
import type { ModelWithPage } from '#ui/core/tables/pages.ts';

interface MotorModel {
  resetSection: 'Motors' | 'BasicInfo';
  /** The time between two vibration requests while the player tries out the motors, in ms. */
  sendInterval: number;
}

const direct: MotorModel = { resetSection: 'Motors', sendInterval: 10 };
/** For models that use the native library. */
const native: MotorModel = { resetSection: 'BasicInfo', sendInterval: 40 };

export const motorModels = modelTableFor<ModelWithPage<'motors'>, MotorModel>({
  V6: direct,
  H5ProCE: direct,
  Z9Pro: native,
  Z8MPro: native,
  Z8M2: native,
  P6S: native,
  Z9XS: native,
});

import { rowsFor } from '#common/models.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';

interface MotorModel {
  /** The section that a reset sets back. */
  section: 'Motors' | 'BasicInfo';
  /** How often the motors follow the triggers. In milliseconds. */
  pace: number;
}

const direct: MotorModel = { section: 'Motors', pace: 10 };
/** Driven through the native library. */
const native: MotorModel = { section: 'BasicInfo', pace: 40 };

export const motorModels = rowsFor<ModelWith<'motors'>, MotorModel>({
  V6: direct,
  H5ProCE: direct,
  Z9Pro: native,
  Z8MPro: native,
  Z8M2: native,
  P6S: native,
  Z9XS: native,
});

import type { ModelName } from '#common/models.ts';

interface MotorModel {
  /** The section that a reset sets back. */
  section: 'Motors' | 'BasicInfo';
  /** How often the motors follow the triggers. In milliseconds. */
  pace: number;
}

const direct: MotorModel = { section: 'Motors', pace: 10 };
/** Driven through the native library. */
const native: MotorModel = { section: 'BasicInfo', pace: 40 };

export const motorModels = {
  ...{ V6: direct, Solvanta: direct, V7: direct, H5ProCE: direct, W4_8K: direct },
  ...{ Z9Pro: native, Z8MPro: native, Z8M2: native, P6S: native, Z9XS: native },
} satisfies Partial<Record<ModelName, MotorModel>>;

import { rowsFor, type ModelName } from '#common/models.ts';
import type { KeyKind } from '../keys/key-kinds.ts';

/** What the dialog for a key offers on a model. */
export interface DialogModel {
  /** Where a key's targets are picked. That of its macro comes last. */
  tabs: readonly KeyKind[];
  /** For a key without a target. */
  firstTab: KeyKind;
  /** There is a header even for one tab. */
  hasLoneTab?: boolean;
  /** A pick of the current target in the short list leaves it as it is. */
  keepsCurrent?: boolean;
  /** The controller stores the targets of a key as one kind. */
  isOfOneKind?: boolean;
  toggle?: boolean;
  turbo?: 'speed' | 'switch';
  /** The least turbo that the controller does not take for none. */
  slowest?: number;
}

const generic: DialogModel = {
  tabs: ['Mouse', 'Keyboard', 'Numpad', 'Buttons'],
  firstTab: 'Buttons',
  hasLoneTab: true,
  toggle: true,
  turbo: 'speed',
};

const older: DialogModel = {
  ...generic,
  firstTab: 'Mouse',
  keepsCurrent: true,
  isOfOneKind: true,
  slowest: 2,
};
const buttonsOnly: DialogModel = { tabs: ['Buttons'], firstTab: 'Buttons', isOfOneKind: true };
const switched = { toggle: true, turbo: 'switch' } as const;

export const dialogModels = rowsFor<ModelName, DialogModel>({
  V6: generic,
  Z9CE: generic,
  H5ProCE: generic,
  Z9Lite: generic,
  Z9Pro: older,
  Z8MPro: older,
  Z8M2: { ...buttonsOnly, hasLoneTab: true },
  Z9XS: { ...buttonsOnly, ...switched },
  P6S: { ...generic, ...switched },
});

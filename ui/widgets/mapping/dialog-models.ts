import { rowsFor, type ModelName } from '#common/models.ts';
import type { KeyKind } from '../keys/key-kinds.ts';

/** What the dialog for mapping a key offers on a model. */
export interface DialogModel {
  /** The tabs with targets. Further tabs, such as that for macros, are added after these. */
  tabs: readonly KeyKind[];
  /** The tab that opens for a key without targets. */
  firstTab: KeyKind;
  /** Shows the row of tabs even if there is only one. */
  hasLoneTab?: boolean;
  /** Picking the current target again in the short list keeps it. On other models, that removes it. */
  keepsCurrent?: boolean;
  /** The controller can only store several targets of a key if they are of the same kind, such as keyboard keys. */
  isOfOneKind?: boolean;
  /** A key can hold its targets until it is pressed again. */
  toggle?: boolean;
  /** A key can press its targets repeatedly while it is held: at a chosen speed, or only on and off. */
  turbo?: 'speed' | 'switch';
  /** The slowest turbo speed. The controller treats slower ones as off. */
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
const withTurboSwitch = { toggle: true, turbo: 'switch' } as const;

export const dialogModels = rowsFor<ModelName, DialogModel>({
  V6: generic,
  Z9CE: generic,
  H5ProCE: generic,
  Z9Lite: generic,
  Z9Pro: older,
  Z8MPro: older,
  Z8M2: { ...buttonsOnly, hasLoneTab: true },
  Z9XS: { ...buttonsOnly, ...withTurboSwitch },
  P6S: { ...generic, ...withTurboSwitch },
});

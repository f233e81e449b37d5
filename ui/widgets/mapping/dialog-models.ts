import { modelTableFor, type ModelName } from '#common/models.ts';
import type { KeyKind } from '../keys/key-kinds.ts';

/** What a model offers in the dialog in which the player maps a key. */
export interface DialogModel {
  /** The tabs for every key. Some keys get further tabs, such as the tab for macros. */
  tabs: readonly KeyKind[];
  /** The tab that opens for a key without targets. */
  firstTab: KeyKind;
  /** Shows the row of tabs even if there is only one tab. */
  hasLoneTab?: boolean;
  /** Keeps the current target if the player picks it again in the short list. Other models then remove the target. */
  keepsCurrent?: boolean;
  /** If a key has several targets, the controller can only store targets of the same kind, such as keyboard keys. */
  allowsOneKindOnly?: boolean;
  /** The player can let a key hold its targets until the key is pressed again. */
  hasToggle?: boolean;
  /**
   * How the player sets the turbo, by which a held key presses its targets repeatedly: by speed, or just on and off.
   */
  turbo?: 'speed' | 'switch';
  /** The lowest speed of the turbo, in presses per second. The controller treats lower speeds as off. */
  slowestTurbo?: number;
}

const usualDialog: DialogModel = {
  tabs: ['Mouse', 'Keyboard', 'Numpad', 'Buttons'],
  firstTab: 'Buttons',
  hasLoneTab: true,
  hasToggle: true,
  turbo: 'speed',
};

const Z9Pro: DialogModel = {
  ...usualDialog,
  firstTab: 'Mouse',
  keepsCurrent: true,
  allowsOneKindOnly: true,
  slowestTurbo: 2,
};
const buttonsOnly: DialogModel = { tabs: ['Buttons'], firstTab: 'Buttons', allowsOneKindOnly: true };
const withTurboSwitch = { hasToggle: true, turbo: 'switch' } as const;

export const dialogModels = modelTableFor<ModelName, DialogModel>({
  V6: usualDialog,
  Z9CE: usualDialog,
  H5ProCE: usualDialog,
  Z9Lite: usualDialog,
  Z9Pro,
  Z8MPro: Z9Pro,
  Z8M2: { ...buttonsOnly, hasLoneTab: true },
  Z9XS: { ...buttonsOnly, ...withTurboSwitch },
  P6S: { ...usualDialog, ...withTurboSwitch },
});

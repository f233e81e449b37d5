import { YQ_DONGLE_ID } from '../../devices/catalogue/models/yq-dongle.ts';
import { bindWithHandle, type LibraryFunction } from '../binding.ts';
import type { Sdk, SdkBuild } from '../library/sdk.ts';
import { bindUndeclaredFunctions, sharedFunctions } from '../shared-functions.ts';

export const build1: SdkBuild = {
  file: 'tovaniuniapis_x86_v1.0.16',
  drivers: ['Z9Pro', 'Z8MPro'],
  receivers: [YQ_DONGLE_ID],
};

const functions = {
  ...sharedFunctions,
  GetDPadParam: { output: 6, failureText: 'Failed to get dpad param. Status: ' },
} as const satisfies Record<string, LibraryFunction>;

/** Returns the library's functions for one controller: the one that `sdk` serves. */
export function bindBuild1(sdk: Sdk) {
  const access = { sdk, tag: '[Z9P]' };
  return { ...bindWithHandle(functions, access), ...bindUndeclaredFunctions(access) };
}

export type Library = ReturnType<typeof bindBuild1>;

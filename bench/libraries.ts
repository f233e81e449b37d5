import { driveLibrary } from './firmware/drive-library.ts';
import { deviceList } from './sdk/device-list.ts';
import type { Callback, Library } from './sdk/exported.ts';
import { builds, SimulatedLibrary } from './sdk/library.ts';
import { xinputLibrary } from './sdk/xinput-library.ts';

/** Finds the callback that the program has registered at an address. */
type FindCallback = (address: number) => Callback | undefined;

/** The libraries that are shipped with the program, by their file names. */
export const libraries: Readonly<Record<string, (findCallback: FindCallback) => Library>> = {
  jl_firmware_upgrade_x86: () => driveLibrary,
  XInputUtil_x86: () => xinputLibrary,
  ...Object.fromEntries(
    Object.entries(builds).map(([name, build]) => [
      name,
      (findCallback: FindCallback) => new SimulatedLibrary(build, findCallback),
    ]),
  ),
};

/** The libraries that are part of Windows. */
export const systemLibraries: typeof libraries = { cfgmgr32: (findCallback) => deviceList(findCallback) };

import { driveLibrary } from './firmware/drive-library.ts';
import { deviceListLibrary } from './sdk/device-list.ts';
import type { Callback, Library } from './sdk/exported.ts';
import { builds, SimulatedLibrary } from './sdk/library.ts';
import { xinputLibrary } from './sdk/xinput-library.ts';

type FindCallback = (address: number) => Callback | undefined;
type CreateLibrary = (findCallback: FindCallback) => Library;

/** The functions that create the simulated libraries, by the names of the library files without an extension. */
export type LibraryTable = Readonly<Record<string, CreateLibrary>>;

export const shippedLibraries: LibraryTable = {
  jl_firmware_upgrade_x86: () => driveLibrary,
  XInputUtil_x86: () => xinputLibrary,
  ...Object.fromEntries(
    Object.entries(builds).map(([name, build]) => [
      name,
      (findCallback: FindCallback) => new SimulatedLibrary(build, findCallback),
    ]),
  ),
};

export const systemLibraries: LibraryTable = {
  cfgmgr32: (findCallback) => deviceListLibrary(findCallback),
};

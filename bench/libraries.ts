import { driveLibrary } from './firmware/drive-library.ts';
import { deviceList } from './sdk/device-list.ts';
import type { Callback, Library } from './sdk/exported.ts';
import { builds, SimulatedLibrary } from './sdk/library.ts';
import { xinputLibrary } from './sdk/xinput-library.ts';

/** What is at an address that the program handed over. */
type Find = (address: number) => Callback | undefined;

/** Of the controllers, by the names of their files: the program brings them. */
export const libraries: Readonly<Record<string, (find: Find) => Library>> = {
  jl_firmware_upgrade_x86: () => driveLibrary,
  XInputUtil_x86: () => xinputLibrary,
  ...Object.fromEntries(
    Object.entries(builds).map(([name, build]) => [name, (find: Find) => new SimulatedLibrary(build, find)]),
  ),
};

/** Those that Windows has itself. */
export const systemLibraries: typeof libraries = { cfgmgr32: (find) => deviceList(find) };

import { inProject } from '../shared/project.ts';

/** What the bench, and unit tests too, put in place of the packages that reach the platform. */
export const standIns: Record<string, string> = {
  electron: 'bench/desktop/index.ts',
  'node-hid': 'bench/controllers/node-hid.ts',
  usb: 'bench/controllers/usb.ts',
};

/** The same for what runs inside the window. */
export const pageStandIns: Record<string, string> = { electron: 'bench/desktop/page/index.ts' };

/** For Vite: only the packages' bare names, not files inside them. */
export const aliases = (modules: Record<string, string>): { find: RegExp; replacement: string }[] =>
  Object.entries(modules).map(([name, file]) => ({
    find: new RegExp(`^${name}$`),
    replacement: inProject(file),
  }));

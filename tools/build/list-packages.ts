import type { Plugin } from 'vite';

const packageName = /.*[\\/]node_modules[\\/]((?:@[^\\/]+[\\/])?[^\\/]+)/;

/** Writes the names of all bundled packages into a file beside the bundle. A release includes their licences. */
export const listPackages: Plugin = {
  name: 'list-packages',
  generateBundle(_, bundle) {
    const entry = Object.values(bundle).find((file) => file.type === 'chunk' && file.isEntry);
    const names = [...this.getModuleIds()].flatMap((id) => packageName.exec(id)?.[1] ?? []);
    const source = JSON.stringify([...new Set(names)]);
    this.emitFile({ type: 'asset', fileName: `${entry!.name}.packages.json`, source });
  },
};

import type { Plugin } from 'vite';

/** Finds the package to which a file belongs, such as `vue` or `@vue/shared`, in the file's path. */
const packageNamePattern = /.*[\\/]node_modules[\\/]((?:@[^\\/]+[\\/])?[^\\/]+)/;

export const listPackages: Plugin = {
  name: 'list-packages',
  /** Lists the packages of all bundles of a build in one file beside them: a release must include their licences. */
  generateBundle(_options, bundle) {
    const firstEntry = Object.values(bundle).find((file) => file.type === 'chunk' && file.isEntry);
    const modulePaths = [...this.getModuleIds()];
    // The pattern doesn't match the project's own modules.
    const packageNames = modulePaths.flatMap((path) => packageNamePattern.exec(path)?.[1] ?? []);
    this.emitFile({
      type: 'asset',
      fileName: `${firstEntry!.name}.packages.json`,
      source: JSON.stringify([...new Set(packageNames)]),
    });
  },
};

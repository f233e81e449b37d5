import js from '@eslint/js';
import prettier from 'eslint-config-prettier';
import vue from 'eslint-plugin-vue';
import { defineConfig } from 'eslint/config';
import globals from 'globals';
import ts from 'typescript-eslint';

const forbidImports = (...patterns) => ({ 'no-restricted-imports': ['error', { patterns }] });

/** For each part of the program, a regular expression for the start of the import paths that it must not use. */
const forbiddenPaths = {
  'src/common': '#(main|ui)/|(\\.\\./)+(main|ui|bench)/|electron$',
  'src/main': '#ui/|(\\.\\./)+(ui|bench)/',
  'src/preload': '#ui/|(\\.\\./)+(ui|bench)/',
  ui: '#main/|(\\.\\./)+(main|bench)/|electron$|node:',
  bench: '#ui/|(\\.\\./)+(ui|tools|tests)/',
  tools: '(\\.\\./)+tests/',
};
const patternsForPart = (part) => [
  { regex: `^(${forbiddenPaths[part]})`, message: 'This part knows nothing of that one.' },
];

/**
 * The subfolders of each folder, in their order of dependence: a folder imports only from those before it, so there are
 * no circular imports. Folders joined by "+" don't import each other.
 */
const layers = {
  'src/main': 'support events store devices drivers hid+sdk page window update requests',
  ui: 'locales core widgets pages shell',
  'ui/core': 'tables utils store layers messages input sections navigation',
  'ui/widgets': 'pictures buttons indicators sliders dialogs containers curves colours frames keys mapping',
  'ui/shell': 'theme dialogs device-list frame',
  bench: 'desktop control controllers sdk firmware services windows',
  tools: 'artwork programs build test release benchmark commands',
};

/** The subfolders that `name` must not import: those joined to it by "+", and all later ones. */
function forbiddenFolders(root, name) {
  const levels = layers[root].split(' ').map((level) => level.split('+'));
  const ownLevel = levels.findIndex((level) => level.includes(name));
  return {
    joined: levels[ownLevel].filter((folder) => folder !== name),
    later: levels.slice(ownLevel + 1).flat(),
  };
}

const aliasOf = (root) => root.replace('src/', '#').replace(/^ui/, '#ui');
const patternForFolder = (root) => (name) => ({
  regex: `^((\\.\\./)+|${aliasOf(root)}/)${name}/`,
  message: 'This folder stands behind the importing one, or beside it.',
});

/**
 * The import rules of all folders in `layers`. ESLint applies only the last rule that matches a file, so the rule of an
 * inner folder repeats what applies to its outer folders.
 */
const layerRules = Object.entries(layers).flatMap(([root, names]) =>
  names.split(/[ +]/).flatMap((name) => {
    const [part, uiFolder] = root.startsWith('ui/') ? ['ui', root.slice(3)] : [root];
    const files = [`${root}/${name}/**`];
    const { joined, later } = forbiddenFolders(root, name);
    const forAllFiles = [...patternsForPart(part), ...joined.map(patternForFolder(root))];
    const exceptTests = [
      ...later.map(patternForFolder(root)),
      ...(uiFolder ? forbiddenFolders('ui', uiFolder).later.map(patternForFolder('ui')) : []),
    ];
    return [
      { files, rules: forbidImports(...forAllFiles) },
      // Tests may also import later folders, which use what is tested.
      { files, ignores: ['**/*.test.ts'], rules: forbidImports(...forAllFiles, ...exceptTests) },
    ];
  }),
);

export default defineConfig(
  { ignores: ['dist/', 'release/', 'static/', 'src/main/dfu/'] },
  js.configs.recommended,
  ts.configs.recommended,
  vue.configs['flat/recommended'],
  prettier,
  {
    languageOptions: {
      parserOptions: { parser: ts.parser },
      globals: { ...globals.browser, ...globals.node },
    },
    rules: {
      'no-undef': 'off',
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'vue/prop-name-casing': 'off',
      'vue/attribute-hyphenation': ['error', 'never'],
      // The slider emits `changed`. A listener for `change` would wait for the browser's event, which never comes.
      'vue/no-restricted-v-on': ['error', { argument: 'change', element: 'RangeSlideBar' }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
    },
  },
  {
    // A promise that isn't awaited can finish too late, or fail unnoticed.
    files: ['src/main/**/*.ts'],
    languageOptions: { parserOptions: { project: './tsconfig.json' } },
    rules: { '@typescript-eslint/no-floating-promises': 'error' },
  },
  Object.keys(forbiddenPaths).map((part) => ({
    files: [`${part}/**`],
    rules: forbidImports(...patternsForPart(part)),
  })),
  layerRules,
);

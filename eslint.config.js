import js from '@eslint/js';
import prettier from 'eslint-config-prettier';
import vue from 'eslint-plugin-vue';
import { defineConfig } from 'eslint/config';
import globals from 'globals';
import ts from 'typescript-eslint';

const never = (...patterns) => ({ 'no-restricted-imports': ['error', { patterns }] });

/** What each part of the program may never reach. */
const outside = {
  'src/common': '#(main|ui)/|(\\.\\./)+(main|ui|bench)/|electron$',
  'src/main': '#ui/|(\\.\\./)+(ui|bench)/',
  'src/preload': '#ui/|(\\.\\./)+(ui|bench)/',
  ui: '#main/|(\\.\\./)+(main|bench)/|electron$|node:',
  bench: '#ui/|(\\.\\./)+(ui|tools|tests)/',
  tools: '(\\.\\./)+tests/',
};
const outsideOf = (part) => [
  { regex: `^(${outside[part]})`, message: 'This part knows nothing of that one.' },
];

/**
 * Folders that build on each other: none imports one that stands behind it, so there are no circles. Those with a "+"
 * between them know nothing of each other.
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

/** The folders of a root that stand beside one of them, and those behind it. */
function around(root, name) {
  const steps = layers[root].split(' ').map((step) => step.split('+'));
  const own = steps.findIndex((step) => step.includes(name));
  return { beside: steps[own].filter((other) => other !== name), behind: steps.slice(own + 1).flat() };
}

const aliasOf = (root) => root.replace('src/', '#').replace(/^ui/, '#ui');
const importOf = (root) => (name) => ({
  regex: `^((\\.\\./)+|${aliasOf(root)}/)${name}/`,
  message: 'This folder stands behind the importing one, or beside it.',
});

/** A later rule replaces an earlier one, so each folder's has all that holds for the folders around it. */
const layerRules = Object.entries(layers).flatMap(([root, names]) =>
  names.split(/[ +]/).flatMap((name) => {
    const [part, inner] = root.startsWith('ui/') ? ['ui', root.slice(3)] : [root];
    const files = [`${root}/${name}/**`];
    const { beside, behind } = around(root, name);
    const always = [...outsideOf(part), ...beside.map(importOf(root))];
    const further = [
      ...behind.map(importOf(root)),
      ...(inner ? around('ui', inner).behind.map(importOf('ui')) : []),
    ];
    return [
      { files, rules: never(...always) },
      // Tests may reach for what their subject is made for.
      { files, ignores: ['**/*.test.ts'], rules: never(...always, ...further) },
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
      // Its own event is `changed`; this one would be the browser's, which never comes.
      'vue/no-restricted-v-on': ['error', { argument: 'change', element: 'RangeSlideBar' }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
    },
  },
  {
    // A step that nobody waits for can come too late, or fail unheard.
    files: ['src/main/**/*.ts'],
    languageOptions: { parserOptions: { project: './tsconfig.json' } },
    rules: { '@typescript-eslint/no-floating-promises': 'error' },
  },
  Object.keys(outside).map((part) => ({ files: [`${part}/**`], rules: never(...outsideOf(part)) })),
  layerRules,
);

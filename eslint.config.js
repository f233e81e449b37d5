import js from '@eslint/js';
import prettier from 'eslint-config-prettier';
import vue from 'eslint-plugin-vue';
import { defineConfig } from 'eslint/config';
import globals from 'globals';
import ts from 'typescript-eslint';

/** Imports point one way: common ← main, common ← ui, and nothing of the product knows the bench. */
const never = (...groups) => ({
  'no-restricted-imports': [
    'error',
    { patterns: groups.map((group) => ({ group: [group, `${group}/**`] })) },
  ],
});

export default defineConfig(
  { ignores: ['dist/', 'release/', 'static/'] },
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
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
    },
  },
  { files: ['src/common/**'], rules: never('#main', '#ui', '**/main', '**/ui', '**/bench', 'electron') },
  { files: ['src/main/**', 'src/preload/**'], rules: never('#ui', '**/ui', '**/bench') },
  { files: ['ui/**'], rules: never('#main', '**/main', '**/bench', 'electron', 'node:*') },
);

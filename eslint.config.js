import angular from 'angular-eslint';
import importSort from 'eslint-plugin-simple-import-sort';
import { defineConfig, globalIgnores } from 'eslint/config';
import tseslint from 'typescript-eslint';
import { phrasesRule } from './scripts/phrases-rule.ts';

/** Each folder may import only from folders that come earlier in this list. Dynamic imports are always allowed. */
const layers = ['settings', 'records', 'platform', 'services', 'navigation', 'shared', 'app', 'pages'];

const importOrder = layers.slice(0, -1).map((layer, index) => ({
  files: [`src/${layer}/**/*.ts`],
  ignores: ['**/*.spec.ts'],
  rules: {
    '@typescript-eslint/no-restricted-imports': [
      'error',
      { patterns: [{ regex: `^(\\.\\./)+(${layers.slice(index + 1).join('|')})/` }] },
    ],
  },
}));

/** TypeScript accepts these functions, but the oldest supported phones lack them. */
const unsupportedFeatures = [
  { property: 'checkVisibility' },
  { property: 'startViewTransition' },
  { object: 'AbortSignal', property: 'any' },
  { object: 'URL', property: 'parse' },
];

export default defineConfig([
  globalIgnores(['dist/', '.angular/', 'android/', 'ios/', 'test-results/', 'playwright-report/']),
  {
    files: ['**/*.ts'],
    extends: [tseslint.configs.recommendedTypeChecked, tseslint.configs.stylisticTypeChecked],
    languageOptions: { parserOptions: { projectService: true } },
    plugins: { imports: importSort },
    rules: {
      'imports/imports': ['error', { groups: [['^\\u0000', '^node:', '^@?\\w', '^']] }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      // Empty texts are often treated like missing ones. `||` covers both, `??` only missing ones.
      '@typescript-eslint/prefer-nullish-coalescing': 'off',
      '@typescript-eslint/restrict-template-expressions': [
        'error',
        { allowNumber: true, allowNullish: true },
      ],
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@angular-eslint/component-class-suffix': 'off',
      '@angular-eslint/directive-class-suffix': 'off',
      // Selectors of pages begin with "page-", and some directives extend Ionic's elements.
      '@angular-eslint/component-selector': 'off',
      '@angular-eslint/directive-selector': 'off',
    },
  },
  {
    files: ['src/**/*.ts'],
    ignores: ['**/*.spec.ts'],
    rules: {
      'no-restricted-properties': [
        'error',
        ...unsupportedFeatures.map((feature) => ({ ...feature, message: 'iOS 17.0 does not support this.' })),
      ],
    },
  },
  {
    files: ['src/shared/**/*ui.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector:
            "Program > :not(ImportDeclaration, ExportNamedDeclaration[declaration.type='VariableDeclaration'])",
          message:
            'This file may only contain the list. Otherwise each page would download the code of all elements in it.',
        },
      ],
    },
  },
  {
    files: ['src/**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    rules: {
      // Dialogs open with the focus in their first field.
      '@angular-eslint/template/no-autofocus': 'off',
      'no-restricted-syntax': [
        'error',
        {
          selector: 'ForLoopBlock[expression.source=/[\\w)]\\.rows\\(\\)$/]',
          message: 'A list may be long: `*row="let user of users"` draws only what is on screen.',
        },
      ],
    },
  },
  {
    files: ['src/**/*.{ts,html}'],
    ignores: ['**/*.spec.ts'],
    plugins: { texts: { rules: { phrases: phrasesRule } } },
    rules: { 'texts/phrases': 'error' },
  },
  ...importOrder,
  {
    files: ['public/assets/i18n/*.json'],
    languageOptions: { parser: tseslint.parser },
    rules: { 'no-dupe-keys': 'error' },
  },
]);

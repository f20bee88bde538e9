import angular from 'angular-eslint';
import tseslint from 'typescript-eslint';
import { layers } from './scripts/lint-layers.js';

/**
 * Prevents look-ups that find a built-in property of every object, e.g. for a currency that somebody has named
 * "constructor".
 */
const lookUps = [
  {
    selector: "BinaryExpression[operator='in'][left.type!=/^(Literal|PrivateIdentifier)$/]",
    message: 'Use `Object.hasOwn`: with `in`, every object has a "constructor".',
  },
  {
    selector:
      "VariableDeclarator[init.properties.length>0] > Identifier > TSTypeAnnotation TSTypeReference[typeName.name='Record'] > TSTypeParameterInstantiation > TSStringKeyword:first-child",
    message: 'Use a `Map` to look up any text: a plain object has a "constructor".',
  },
];

/**
 * Order counts: if two matching entries set the same rule, the later one's options replace the
 * earlier ones and aren't merged. So `no-console` is off for `service` because that entry follows
 * the one for all TypeScript, and another `no-restricted-syntax` for the same files would have to
 * repeat the selectors, `lookUps` included. `ignores` alone in an entry excludes folders from
 * everything, while in the `service` entry it only exempts tests from the rules there. The rule on
 * fields covers classes decorated as component, directive or pipe: `count = signal(0)` is
 * reported, `readonly count = signal(0)` passes.
 */
export default tseslint.config(
  {
    ignores: [
      'dist',
      '.angular',
      '.data',
      'node_modules',
      'android',
      'ios',
      'playwright-report',
      'test-results',
    ],
  },
  {
    files: ['**/*.ts'],
    extends: [...tseslint.configs.recommended, ...tseslint.configs.stylistic],
    rules: {
      '@typescript-eslint/consistent-type-imports': ['error', { fixStyle: 'inline-type-imports' }],
      '@typescript-eslint/no-extraneous-class': 'off',
      '@typescript-eslint/no-non-null-assertion': 'error',
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      'no-console': ['error', { allow: ['error', 'warn'] }],
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [...angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    plugins: { layers },
    rules: {
      'layers/arrows': 'error',
      'layers/no-circle': 'error',
      '@angular-eslint/component-selector': [
        'error',
        { type: ['element', 'attribute'], prefix: 'app', style: 'kebab-case' },
      ],
      '@angular-eslint/component-class-suffix': 'off',
      '@angular-eslint/directive-class-suffix': 'off',
      '@angular-eslint/directive-selector': 'off',
      '@angular-eslint/no-input-rename': 'off',
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          paths: [
            {
              name: '@ionic/angular',
              message:
                "Import each component from its own path ('@ionic/angular/ion-icon'), or the first load contains all of them.",
              allowTypeImports: true,
            },
          ],
        },
      ],
      'no-restricted-syntax': [
        'error',
        {
          selector:
            ':matches(ClassDeclaration, ClassExpression):has(> Decorator[expression.callee.name=/^(Component|Directive|Pipe)$/]) > ClassBody > PropertyDefinition[readonly!=true][declare!=true]',
          message: 'Make fields of components readonly, and use signals for values that change.',
        },
        {
          selector: 'MemberExpression[property.name=/^bypassSecurityTrust/]',
          message: 'Use the `safe` pipe for markup and the `safeUrl` pipe for addresses.',
        },
        ...lookUps,
      ],
    },
  },
  {
    files: ['src/**/*.html'],
    extends: [...angular.configs.templateRecommended, ...angular.configs.templateAccessibility],
    rules: {
      '@angular-eslint/template/click-events-have-key-events': 'off',
      '@angular-eslint/template/interactive-supports-focus': 'off',
      '@angular-eslint/template/label-has-associated-control': 'off',
      '@angular-eslint/template/elements-content': ['error', { allowList: ['plain'] }],
      'no-restricted-syntax': [
        'error',
        {
          selector: 'BindingPipe[name="safe"] PropertyRead[name=/^(.*name|(sub)?title|first|last)$/i]',
          message: 'Show names with [plain], as users can type anything into them.',
        },
        {
          selector: 'BoundAttribute[name="innerHTML"]:not(:has(BindingPipe[name="safe"]))',
          message: 'Use the `safe` pipe for formatted texts, and [plain] for all others.',
        },
      ],
    },
  },
  {
    files: ['service/**/*.ts'],
    ignores: ['**/*.test.ts', 'service/testing/**'],
    plugins: { layers },
    rules: {
      'layers/arrows': 'error',
      'layers/no-circle': 'error',
      'no-restricted-syntax': ['error', ...lookUps],
    },
  },
  { files: ['scripts/**', 'service/**', 'e2e/**'], rules: { 'no-console': 'off' } },
);

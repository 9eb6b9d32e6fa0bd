import { globSync, readFileSync } from 'node:fs';
import type { Rule } from 'eslint';

const translationFolder = 'public/assets/i18n';
const translations = ['en', 'es'].map((language) => {
  const file = `${translationFolder}/${language}.json`;
  return { file, phrases: JSON.parse(readFileSync(file, 'utf8')) as Record<string, string> };
});

/** For each function, the positions of the arguments that are phrases to translate. */
const phraseArguments: Record<string, number[] | undefined> = {
  askServerIfRequestIsAllowed: [2, 3],
  confirmDeletion: [0, 1],
  deletePost: [1],
  errorMessageOr: [0, 1],
  letUserChoose: [1],
  presentQuestion: [0, 1, 2, 3],
  presentSimpleAlert: [0, 1, 2],
  presentToast: [0],
  run: [1],
  serverMessageOr: [0],
  translate: [0],
};

/** Fields and variables whose names end like this contain phrases to translate. */
const phraseFieldNames =
  /(caption|choice|confirm|done|error|failure|heading|hint|introduction|label|message|missing|placeholder|question|text|title)$/i;

/**
 * Templates pass the Portuguese text to these inputs, and the component translates it. "app-empty-card heading" is the
 * input `heading` of `<app-empty-card>`.
 */
const translatedInputs = new Set([
  ...['ion-input', 'ion-select', 'ion-textarea'].flatMap((field) => [
    `${field} label`,
    `${field} placeholder`,
  ]),
  'app-file-field uploadErrorText',
  ...globSync('src/shared/**/*.{ts,html}').flatMap((file) => {
    const template = readFileSync(file, 'utf8');
    const code = file.endsWith('.html') ? readFileSync(file.replace(/html$/, 'ts'), 'utf8') : template;
    const selector = /selector: '([\w-]+)'/.exec(code)?.[1];
    return [
      ...template.matchAll(/\b(\w+)\(\) \| translate|\[(?:heading|label|hint|emptyText)\]="(\w+)\(\)"/g),
    ].map(([, input, handedOn]) => `${selector} ${input ?? handedOn}`);
  }),
]);

const isPhrase = (text: string) => /\p{Lu}.*\p{Ll}|\p{Ll} /su.test(text);

/** A node of a template or of TypeScript code, with the fields that this rule reads. */
interface Node {
  type: string;
  name?: string;
  value?: unknown;
  loc?: Rule.Node['loc'];
  [part: string]: unknown;
}

/** Returns all fixed texts that the expression can result in, such as both texts of `isNew ? 'Criar' : 'Salvar'`. */
function listPossibleTextsOfExpression(node: Node | undefined): string[] {
  switch (node?.type) {
    case 'Literal':
    case 'LiteralPrimitive':
      return typeof node.value === 'string' ? [node.value] : [];
    case 'ASTWithSource':
      return listPossibleTextsOfExpression(node.ast as Node);
    case 'ParenthesizedExpression':
      return listPossibleTextsOfExpression(node.expression as Node);
    case 'Conditional':
      return [
        ...listPossibleTextsOfExpression(node.trueExp as Node),
        ...listPossibleTextsOfExpression(node.falseExp as Node),
      ];
    case 'ConditionalExpression':
      return [
        ...listPossibleTextsOfExpression(node.consequent as Node),
        ...listPossibleTextsOfExpression(node.alternate as Node),
      ];
    default:
      return [];
  }
}

/**
 * Reports phrases that are missing in a translation file, and Portuguese texts in templates that are never translated.
 */
export const phrasesRule: Rule.RuleModule = {
  meta: {
    type: 'problem',
    schema: [],
    messages: { missing: '{{file}} lacks "{{phrase}}"', plain: 'Translate "{{phrase}}"' },
  },
  create(context) {
    const check = (phrases: string[], node: unknown) => {
      for (const phrase of phrases.filter(isPhrase)) {
        for (const { file, phrases } of translations) {
          if (phrases[phrase]) continue;
          const { loc } = node as { loc?: Rule.Node['loc'] };
          const data = { file, phrase };
          context.report({ messageId: 'missing', data, loc: loc ?? { line: 1, column: 0 } });
        }
      }
    };
    const listeners: Record<string, (node: Node) => void> = {
      BindingPipe: (node) => {
        if (node.name === 'translate') check(listPossibleTextsOfExpression(node.exp as Node), node);
      },
      'TextAttribute[name="aria-label"], Text': (node) => {
        const phrase = (node.value as string).trim();
        if (isPhrase(phrase) && translations.some(({ phrases }) => phrases[phrase] !== phrase))
          context.report({ messageId: 'plain', data: { phrase }, loc: node.loc! });
      },
      'TextAttribute, BoundAttribute': (node) => {
        if (!translatedInputs.has(`${(node.parent as Node).name} ${node.name}`)) return;
        check(
          typeof node.value === 'string' ? [node.value] : listPossibleTextsOfExpression(node.value as Node),
          node,
        );
      },
      CallExpression: (node) => {
        const callee = node.callee as Node;
        const { name = '' } = callee.type === 'MemberExpression' ? (callee.property as Node) : callee;
        const args = node.arguments as Node[];
        for (const index of Object.hasOwn(phraseArguments, name) ? phraseArguments[name]! : [])
          check(listPossibleTextsOfExpression(args[index]), node);
      },
      [[
        `Property[key.name=${phraseFieldNames}] > .value`,
        `VariableDeclarator[id.name=${phraseFieldNames}] > .init`,
        `AssignmentPattern[left.name=${phraseFieldNames}] > .right`,
        'ReturnStatement > .argument',
      ].join()]: (node) => check(listPossibleTextsOfExpression(node), node),
    };
    return listeners as unknown as Rule.RuleListener;
  },
};

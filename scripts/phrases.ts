import { readFileSync, writeFileSync } from 'node:fs';
import { ESLint } from 'eslint';

/** Adds missing phrases to the translation files in alphabetical order, with empty translations to fill in. */
const eslint = new ESLint({
  // Runs only this rule, which needs no types. With all rules, this script would take four times as long.
  ruleFilter: ({ ruleId }) => ruleId === 'texts/phrases',
  overrideConfig: { files: ['**/*.ts'], languageOptions: { parserOptions: { projectService: false } } },
});
const results = await eslint.lintFiles('src');
const missingPhrases = results
  .flatMap(({ messages }) => messages)
  .filter(({ ruleId }) => ruleId === 'texts/phrases')
  .flatMap(({ message }) => [...message.matchAll(/^(\S+) lacks "(.*)"$/gs)]);

for (const file of new Set(missingPhrases.map(([, file]) => file))) {
  const texts = JSON.parse(readFileSync(file, 'utf8')) as Record<string, string>;
  for (const [, missingIn, phrase] of missingPhrases) if (missingIn === file) texts[phrase] ??= '';
  const sortedTexts = Object.entries(texts).sort(([one], [other]) => one.localeCompare(other, 'pt'));
  writeFileSync(file, `${JSON.stringify(Object.fromEntries(sortedTexts), null, 2)}\n`);
  console.log(
    `To translate in ${file}:`,
    sortedTexts.filter(([, text]) => !text).map(([phrase]) => phrase),
  );
}

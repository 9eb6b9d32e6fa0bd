import { readFileSync, writeFileSync } from 'node:fs';
import { ESLint } from 'eslint';

/**
 * Adds missing phrases to the translation files in alphabetical order. Their translations are empty and must be filled
 * in.
 */
const results = await new ESLint().lintFiles('src');
const missing = results
  .flatMap(({ messages }) => messages)
  .filter(({ ruleId }) => ruleId === 'texts/phrases')
  .flatMap(({ message }) => [...message.matchAll(/^(\S+) lacks "(.*)"$/gs)]);

for (const file of new Set(missing.map(([, file]) => file))) {
  const texts = JSON.parse(readFileSync(file, 'utf8')) as Record<string, string>;
  for (const [, of, phrase] of missing) if (of === file) texts[phrase] ??= '';
  const inOrder = Object.entries(texts).sort(([one], [other]) => one.localeCompare(other, 'pt'));
  writeFileSync(file, `${JSON.stringify(Object.fromEntries(inOrder), null, 2)}\n`);
  console.log(
    `To translate in ${file}:`,
    inOrder.filter(([, text]) => !text).map(([phrase]) => phrase),
  );
}

import { Pipe, type PipeTransform } from '@angular/core';

const nameParticles = new Set(['de', 'da', 'do', 'dos', 'das']);

/** Applies `convert` to each word except particles such as "da". White space and hyphens separate words. */
const capitaliseWordsExceptParticles = (text: string, convert: (word: string) => string): string =>
  text
    .toLowerCase()
    .replace(/[\p{L}\p{N}][^\s-]*/gu, (word) => (nameParticles.has(word) ? word : convert(word)));

const capitaliseFirstLetter = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);

/** Capitalises the name of a person: "MARIA DA SILVA" becomes "Maria da Silva". */
@Pipe({ name: 'personName' })
export class PersonNamePipe implements PipeTransform {
  transform<Text extends string | null | undefined>(text: Text): Text | string {
    return text && capitaliseWordsExceptParticles(text, capitaliseFirstLetter);
  }
}

/**
 * Capitalises a job title. Words with up to three letters are treated as acronyms: "GERENTE DE TI" becomes "Gerente de
 * TI".
 */
@Pipe({ name: 'jobTitle' })
export class JobTitlePipe implements PipeTransform {
  transform<Text extends string | null | undefined>(text: Text): Text | string {
    return (
      text &&
      capitaliseWordsExceptParticles(text, (word) =>
        [...word].length <= 3 ? word.toUpperCase() : capitaliseFirstLetter(word),
      )
    );
  }
}

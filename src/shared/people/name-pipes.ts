import { Pipe, type PipeTransform } from '@angular/core';

const particles = new Set(['de', 'da', 'do', 'dos', 'das']);

/** Rewrites each word; words begin at a letter or digit and end at white space or a hyphen. */
const eachWord = (text: string, write: (word: string) => string): string =>
  text.toLowerCase().replace(/[\p{L}\p{N}][^\s-]*/gu, (word) => (particles.has(word) ? word : write(word)));

const capitalised = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);

/** "MARIA DA SILVA" becomes "Maria da Silva". */
@Pipe({ name: 'personName' })
export class PersonNamePipe implements PipeTransform {
  transform<Text extends string | null | undefined>(text: Text): Text | string {
    return text && eachWord(text, capitalised);
  }
}

/** Like a person's name, but short words are taken for acronyms: "GERENTE DE TI" becomes "Gerente de TI". */
@Pipe({ name: 'jobTitle' })
export class JobTitlePipe implements PipeTransform {
  transform<Text extends string | null | undefined>(text: Text): Text | string {
    return text && eachWord(text, (word) => ([...word].length <= 3 ? word.toUpperCase() : capitalised(word)));
  }
}

import type { Company } from './company.ts';
import type { Person } from './seed/people.ts';

const HTML_ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

/** Converts typed text to the server's HTML. Mentions, hashtags and web addresses become links. */
export const toRichText = (company: Company, text: string): string =>
  text
    .replace(/[&<>"]/g, (sign) => HTML_ENTITIES[sign])
    .replace(/https?:\/\/[^\s<]*[^\s<.,;:!?)]/g, (url) =>
      url.includes('#/') ? `<a class="wikipage" href="${url}">${url}</a>` : `<a href="${url}">${url}</a>`,
    )
    .replace(/(^|[\s(])#([\p{L}\p{N}_]+)/gu, '$1<span class="hashtag">#$2</span>')
    .replace(/(^|[\s(])@([\p{L}\p{N}._]*[\p{L}\p{N}])/gu, (typed, before: string, username: string) => {
      const person = company.people.find((person) => person.username === username.toLowerCase());
      return person
        ? `${before}<span class="directory-mention ${person.id}">${person.firstName} ${person.lastName}</span>`
        : typed;
    })
    .replaceAll('\n', '<br>');

/** Returns the people who are mentioned in the typed text. */
export const findMentionedPeople = (company: Company, text: string): Person[] => {
  const ids = toRichText(company, text).matchAll(/"directory-mention (\d+)"/g);
  return [...new Set([...ids].map(([, id]) => Number(id)))].flatMap((id) => company.findPerson(id) ?? []);
};

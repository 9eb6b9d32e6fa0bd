import type { Person } from './people.ts';
import { random } from './random.ts';

const backgrounds = ['#c7d7fe', '#bfe7df', '#fde3c8', '#f6cfd6', '#dccff5', '#d5e8b8', '#cde9f6'];
const skins = ['#f6d7c3', '#edb98f', '#d19a6b', '#a86f45', '#7a4a2b'];
const hairs = ['#241c1a', '#4a2f21', '#7b4b2a', '#b57a3c', '#8d8f96'];
const shirts = ['#2a52be', '#0b7a75', '#9a3b4f', '#50545f', '#6b4fa0', '#c2621b'];

/** A drawn portrait, always the same for the same person. */
export function drawFace({ id, gender }: Person): string {
  const { pick, number } = random(id * 101);
  const [skin, hair] = [pick(skins), pick(hairs)];
  const back =
    gender === 'F'
      ? `<path d="M27 ${70 + number(14)}V42a23 23 0 0 1 46 0v${28 + number(14)}z" fill="${hair}"/>`
      : '';
  const fringe = pick([
    'M29 42a21 21 0 0 1 42 0c-8-2-12-8-15-13-5 7-15 12-27 13z',
    'M29 44a21 21 0 0 1 42 0c-3-9-8-12-21-12s-18 3-21 12z',
    'M29 42a21 21 0 0 1 42 0c-14 0-27-4-31-11-2 5-5 9-11 11z',
  ]);
  const extras = [
    number(4) === 0
      ? '<g fill="none" stroke="#333" stroke-width="1.4"><circle cx="42" cy="47" r="5"/><circle cx="58" cy="47" r="5"/><path d="M47 47h6"/></g>'
      : '',
    gender === 'M' && number(3) === 0
      ? `<path d="M33 52c1 18 33 18 34 0-6 8-28 8-34 0z" fill="${hair}"/>`
      : '',
  ].join('');
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100"><path fill="${pick(backgrounds)}" d="M0 0h100v100H0z"/>${back}<path d="M16 100c2-20 16-26 34-26s32 6 34 26z" fill="${pick(shirts)}"/><path d="M43 62h14v13c-3 5-11 5-14 0z" fill="${skin}"/><ellipse cx="50" cy="47" rx="18" ry="21" fill="${skin}"/>${extras}<g fill="#2b2320"><circle cx="42" cy="47" r="2"/><circle cx="58" cy="47" r="2"/></g><path d="M44 57c3 4 9 4 12 0" fill="none" stroke="#8c3b32" stroke-width="2" stroke-linecap="round"/><path d="${fringe}" fill="${hair}"/></svg>`;
}

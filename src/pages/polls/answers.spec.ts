import { expect, it } from 'vitest';
import { answerBody, isAnswered, toggle } from './answers';

const options = (...ids: number[]) => ids.map((id) => ({ id, text: String(id) }));
const text = { id: 1, title: 'Sugestões?' };
const one = { id: 2, title: 'Prato?', multipleChoice: true, maxAnswers: 1, answers: options(0, 4, 7) };
const many = { id: 3, title: 'Dias?', multipleChoice: true, maxAnswers: 2, answers: options(5, 6, 7, 8, 9) };
const unsaid = { id: 4, title: 'Bebida?', multipleChoice: true, answers: options(5, 6) };
const fewer = { id: 5, title: 'Turnos?', multipleChoice: true, maxAnswers: 3, answers: options(5, 6) };

it.each([
  [text, '', false],
  [text, ' ', true],
  [one, 0, true],
  [one, 7, true],
  [many, [7], false],
  [many, [7, 8], true],
  [many, [7, 8, 9], true],
  [unsaid, 5, true],
  [fewer, [5], false],
  [fewer, [5, 6], true],
  // These drafts were written before the question was changed.
  [one, 5, false],
  [one, 'Massa', false],
  [many, [1, 2, 7], false],
  [many, 7, false],
  [text, 7, false],
])('%o with %o is answered: %s', (question, answer, expected) => {
  expect(isAnswered(question, { [question.id]: answer })).toBe(expected);
  expect(isAnswered(question, {})).toBe(false);
});

it('sends one entry for each typed answer and each selected option, in the order of selection', () => {
  const ticked = [5, 6, 1, 5, 5].reduce<number[]>(toggle, []);
  expect(answerBody(9, [text, one, many], { 1: ' Mais salada ', 2: 4, 3: ticked })).toEqual({
    answerObject: [
      { id: 9, questionId: 1, text: ' Mais salada ' },
      { id: 9, questionId: 2, text: 4 },
      { id: 9, questionId: 3, text: 6 },
      { id: 9, questionId: 3, text: 5 },
    ],
  });
});

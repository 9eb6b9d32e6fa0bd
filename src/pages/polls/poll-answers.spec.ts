import { expect, it } from 'vitest';
import {
  type AnswerValue,
  isQuestionAnswered,
  toAnswersRequestBody,
  toggleSelectedOption,
} from './poll-answers';
import type { PollQuestionTO } from './records';

const options = (...ids: number[]) => ids.map((id) => ({ id, text: String(id) }));
const textQuestion = { id: 1, title: 'Sugestões?' };
const oneOfThree = { id: 2, title: 'Prato?', multipleChoice: true, maxAnswers: 1, answers: options(0, 4, 7) };
const atLeastTwo = {
  id: 3,
  title: 'Dias?',
  multipleChoice: true,
  maxAnswers: 2,
  answers: options(5, 6, 7, 8, 9),
};
const withoutMinimum = { id: 4, title: 'Bebida?', multipleChoice: true, answers: options(5, 6) };
const threeOfTwo = { id: 5, title: 'Turnos?', multipleChoice: true, maxAnswers: 3, answers: options(5, 6) };

it.each<[string, PollQuestionTO, AnswerValue, boolean]>([
  ['an empty text is not an answer', textQuestion, '', false],
  ['a text of only spaces is an answer', textQuestion, ' ', true],
  ['an option with the id 0 is an answer', oneOfThree, 0, true],
  ['a single option is an answer', oneOfThree, 7, true],
  ['one option is not enough if the minimum is two', atLeastTwo, [7], false],
  ['two options are enough if the minimum is two', atLeastTwo, [7, 8], true],
  ['more options than the minimum are allowed', atLeastTwo, [7, 8, 9], true],
  ['one option is enough if the question has no minimum', withoutMinimum, 5, true],
  ['one of two options is not enough if the minimum is three', threeOfTwo, [5], false],
  ['all options are enough if the question has fewer options than the minimum', threeOfTwo, [5, 6], true],
  ['an option that the question no longer has is not an answer', oneOfThree, 5, false],
  ['a typed text is not an answer if the question now has options', oneOfThree, 'Massa', false],
  ['removed options do not count towards the minimum', atLeastTwo, [1, 2, 7], false],
  ['one option is not an answer if the question now requires several options', atLeastTwo, 7, false],
  ['an option is not an answer if the question now requires a text', textQuestion, 7, false],
])('%s', (_, question, answer, expected) => {
  expect(isQuestionAnswered(question, { [question.id]: answer })).toBe(expected);
  expect(isQuestionAnswered(question, {})).toBe(false);
});

it('the request that sends the answers contains one entry for each typed answer and each selected option', () => {
  const selectedIds = [5, 6, 1, 5, 5].reduce<number[]>(toggleSelectedOption, []);
  expect(
    toAnswersRequestBody(9, [textQuestion, oneOfThree, atLeastTwo], {
      1: ' Mais salada ',
      2: 4,
      3: selectedIds,
    }),
  ).toEqual({
    answerObject: [
      { id: 9, questionId: 1, text: ' Mais salada ' },
      { id: 9, questionId: 2, text: 4 },
      { id: 9, questionId: 3, text: 6 },
      { id: 9, questionId: 3, text: 5 },
    ],
  });
});

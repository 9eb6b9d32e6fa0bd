import type { PollQuestionTO } from './records';

/** The typed text, the id of the selected option, or the ids of several options in the order of selection. */
export type Answer = string | number | readonly number[] | undefined;
export type Answers = Readonly<Record<number, Answer>>;

interface PollUserAnswerTO {
  /** The id of the poll. */
  id: number;
  questionId: number;
  /** The typed text, or the id of the selected option. */
  text: string | number;
}

type QuestionKind = 'text' | 'one' | 'many';

/**
 * False for a multiple-choice question without options. The form leaves it out, because it would block the sending of
 * all other answers.
 */
export const canAnswer = ({ multipleChoice, answers }: PollQuestionTO): boolean =>
  !multipleChoice || !!answers?.length;

/** Returns how many options the user must select. The server may require more than the question has. */
export const leastOf = ({ multipleChoice, maxAnswers, answers }: PollQuestionTO): number =>
  multipleChoice ? Math.min(maxAnswers ?? 1, answers?.length ?? 0) : (maxAnswers ?? 1);

export const kindOf = (question: PollQuestionTO): QuestionKind =>
  !question.multipleChoice ? 'text' : leastOf(question) > 1 ? 'many' : 'one';

/**
 * Returns the user's answer from the draft. If the question has changed since, the parts that no longer fit are left
 * out.
 */
export function answerTo(question: PollQuestionTO, answers: Answers): Answer {
  const answer = answers[question.id];
  const isOffered = (id: Answer) => !!question.answers?.some((option) => option.id === id);
  switch (kindOf(question)) {
    case 'text':
      return typeof answer === 'string' ? answer : '';
    case 'one':
      return isOffered(answer) ? answer : undefined;
    case 'many':
      return typeof answer === 'object' ? answer.filter(isOffered) : [];
  }
}

export const toggle = (selectedIds: readonly number[], id: number): number[] =>
  selectedIds.includes(id) ? selectedIds.filter((selectedId) => selectedId !== id) : [...selectedIds, id];

/** True if the user has typed an answer or selected enough options. There is no maximum number of options. */
export function isAnswered(question: PollQuestionTO, answers: Answers): boolean {
  const answer = answerTo(question, answers);
  return typeof answer === 'object'
    ? answer.length >= leastOf(question)
    : answer !== undefined && answer !== '';
}

/** Converts the answers to the server's format: one entry for each typed text and each selected option. */
export const answerBody = (
  id: number,
  questions: readonly PollQuestionTO[],
  answers: Answers,
): { answerObject: PollUserAnswerTO[] } => ({
  answerObject: questions.flatMap((question) =>
    [answerTo(question, answers) ?? []].flat().map((text) => ({ id, questionId: question.id, text })),
  ),
});

import type { PollQuestionTO } from './records';

/** The answer to a question: the typed text, the id of the selected option, or the ids of several selected options. */
export type AnswerValue = string | number | readonly number[] | undefined;
export type AnswersByQuestionId = Readonly<Record<number, AnswerValue>>;

interface PollUserAnswerTO {
  /** The id of the poll. */
  id: number;
  questionId: number;
  /** The typed text, or the id of the selected option. */
  text: string | number;
}

type QuestionKind = 'text' | 'one' | 'many';

/**
 * False for a multiple-choice question without options. Nobody could answer this question, so the form leaves it out.
 */
export const canQuestionBeAnswered = ({ multipleChoice, answers }: PollQuestionTO): boolean =>
  !multipleChoice || !!answers?.length;

/**
 * Returns how many options the user must select at least. Despite its name, `maxAnswers` is this minimum. If it is
 * greater than the number of options, the user must select all options.
 */
export const getRequiredSelectionCount = ({ multipleChoice, maxAnswers, answers }: PollQuestionTO): number =>
  multipleChoice ? Math.min(maxAnswers ?? 1, answers?.length ?? 0) : (maxAnswers ?? 1);

export const getQuestionKind = (question: PollQuestionTO): QuestionKind =>
  !question.multipleChoice ? 'text' : getRequiredSelectionCount(question) > 1 ? 'many' : 'one';

/** Returns the user's answer to the question. Leaves out options that have been removed from the question. */
export function getAnswerIfStillOffered(question: PollQuestionTO, answers: AnswersByQuestionId): AnswerValue {
  const answer = answers[question.id];
  const isOffered = (id: AnswerValue) => !!question.answers?.some((option) => option.id === id);
  switch (getQuestionKind(question)) {
    case 'text':
      return typeof answer === 'string' ? answer : '';
    case 'one':
      return isOffered(answer) ? answer : undefined;
    case 'many':
      return typeof answer === 'object' ? answer.filter(isOffered) : [];
  }
}

export const toggleSelectedOption = (selectedIds: readonly number[], optionId: number): number[] =>
  selectedIds.includes(optionId)
    ? selectedIds.filter((selectedId) => selectedId !== optionId)
    : [...selectedIds, optionId];

/** True if the user has typed an answer or selected enough options. There is no maximum number of options. */
export function isQuestionAnswered(question: PollQuestionTO, answers: AnswersByQuestionId): boolean {
  const answer = getAnswerIfStillOffered(question, answers);
  return typeof answer === 'object'
    ? answer.length >= getRequiredSelectionCount(question)
    : answer !== undefined && answer !== '';
}

/** Converts the answers to the server's format: one entry for each typed text and each selected option. */
export const toAnswersRequestBody = (
  pollId: number,
  questions: readonly PollQuestionTO[],
  answers: AnswersByQuestionId,
): { answerObject: PollUserAnswerTO[] } => ({
  answerObject: questions.flatMap((question) =>
    [getAnswerIfStillOffered(question, answers) ?? []]
      .flat()
      .map((text) => ({ id: pollId, questionId: question.id, text })),
  ),
});

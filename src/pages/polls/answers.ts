import type { PollQuestionTO } from './records';

/** A typed text, the chosen option's id, or the ticked options' ids in the order of ticking. */
export type Answer = string | number | readonly number[] | undefined;
export type Answers = Readonly<Record<number, Answer>>;

interface PollUserAnswerTO {
  /** The poll's. */
  id: number;
  questionId: number;
  /** What was typed, or the option's id. */
  text: string | number;
}

type QuestionKind = 'text' | 'one' | 'many';

/** A choice without options can't be answered, and must not keep people from answering the others. */
export const canAnswer = ({ multipleChoice, answers }: PollQuestionTO): boolean =>
  !multipleChoice || !!answers?.length;

/** How many options have to be ticked: nobody can tick more than there are. */
export const leastOf = ({ multipleChoice, maxAnswers, answers }: PollQuestionTO): number =>
  multipleChoice ? Math.min(maxAnswers ?? 1, answers?.length ?? 0) : (maxAnswers ?? 1);

export const kindOf = (question: PollQuestionTO): QuestionKind =>
  !question.multipleChoice ? 'text' : leastOf(question) > 1 ? 'many' : 'one';

/** The question may have been changed since: only what it offers counts. */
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

export const toggle = (ticked: readonly number[], id: number): number[] =>
  ticked.includes(id) ? ticked.filter((other) => other !== id) : [...ticked, id];

/** Where several options can be ticked, there is a least number but no highest. */
export function isAnswered(question: PollQuestionTO, answers: Answers): boolean {
  const answer = answerTo(question, answers);
  return typeof answer === 'object'
    ? answer.length >= leastOf(question)
    : answer !== undefined && answer !== '';
}

/** The answers as the server takes them: one entry for each text and each option. */
export const answerBody = (
  id: number,
  questions: readonly PollQuestionTO[],
  answers: Answers,
): { answerObject: PollUserAnswerTO[] } => ({
  answerObject: questions.flatMap((question) =>
    [answerTo(question, answers) ?? []].flat().map((text) => ({ id, questionId: question.id, text })),
  ),
});

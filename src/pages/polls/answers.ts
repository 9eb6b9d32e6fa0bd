import type { PollQuestionTO } from './records';

/** A typed text, the chosen option's id (0 for none), or the ticked options' ids in the order of ticking. */
export type Answer = string | number | readonly number[];
export type Answers = Readonly<Record<number, Answer>>;

interface PollUserAnswerTO {
  /** The poll's. */
  id: number;
  questionId: number;
  /** What was typed, or the option's id. */
  text: string | number;
}

export type QuestionKind = 'text' | 'one' | 'many';

export const kindOf = ({ multipleChoice, maxAnswers = 1 }: PollQuestionTO): QuestionKind =>
  !multipleChoice ? 'text' : maxAnswers > 1 ? 'many' : 'one';

const nothing = { text: '', one: 0, many: [] } as const;

export const answerTo = (question: PollQuestionTO, answers: Answers): Answer =>
  answers[question.id] ?? nothing[kindOf(question)];

export const toggle = (ticked: readonly number[], id: number): number[] =>
  ticked.includes(id) ? ticked.filter((other) => other !== id) : [...ticked, id];

/** Where several options can be ticked, there is a least number but no highest. */
export function isAnswered(question: PollQuestionTO, answers: Answers): boolean {
  const answer = answerTo(question, answers);
  return typeof answer === 'object' ? answer.length >= (question.maxAnswers ?? 1) : !!answer;
}

/** The answers as the server takes them: one entry for each text and each option. */
export const answerBody = (
  id: number,
  questions: readonly PollQuestionTO[],
  answers: Answers,
): { answerObject: PollUserAnswerTO[] } => ({
  answerObject: questions.flatMap((question) =>
    [answerTo(question, answers)].flat().map((text) => ({ id, questionId: question.id, text })),
  ),
});

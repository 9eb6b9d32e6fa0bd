import type {
  AdfAnswerTO,
  AdfControlTO,
  AdfQuestionTypeTO,
  AdfResultTO,
  AdfRevaluationTO,
  AdfTO,
} from '../../../src/pages/evaluations/records.ts';
import { DAY_MS, getYearInCompanyTime } from '../../clock.ts';
import { HttpError } from '../../feature.ts';
import { toRichText } from '../../rich-text.ts';
import type { Person } from '../../seed/people.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import type { World } from '../../world.ts';
import { comments, questions, replies } from './seed.ts';

const POSSIBLE_GRADES = [1, 2, 3, 4, 5];

interface EvaluationCycle {
  id: number;
  title: string;
  description: string;
  publishDate: number;
  expireDate: number;
  /** The number of questions. It is 0 until the evaluations have been assigned. */
  questionCount: number;
}

interface Evaluation {
  id: number;
  cycle: EvaluationCycle;
  evaluated: Person;
  evaluator: Person;
  updatedOn: number;
  /** One grade for each question, in their order. */
  answers?: number[];
  comment?: string;
  reply?: string;
}

/** Stores the yearly evaluations (ADF), in which managers evaluate the people of their teams. */
export class EvaluationStore {
  private readonly world: World;
  /** The yearly cycles, the newest first: one that has only been announced, the current one, and one that is over. */
  readonly cycles: EvaluationCycle[];
  private readonly all: Evaluation[];

  constructor(world: World) {
    this.world = world;
    const now = Date.now();
    const year = getYearInCompanyTime();
    this.cycles = [
      {
        id: 3,
        title: `Avaliação de Desempenho ${year + 1}`,
        description: 'As avaliações serão distribuídas em breve. Aproveite para rever as suas metas.',
        publishDate: now - DAY_MS,
        expireDate: now + 120 * DAY_MS,
        questionCount: 0,
      },
      {
        id: 2,
        title: `Avaliação de Desempenho ${year}`,
        description: 'Cada gestor avalia a sua equipe. Os resultados aparecem quando o ciclo terminar.',
        publishDate: now - 20 * DAY_MS,
        expireDate: now + 10 * DAY_MS,
        questionCount: questions.length,
      },
      {
        id: 1,
        title: `Avaliação de Desempenho ${year - 1}`,
        description: 'Ciclo encerrado. Leia o seu resultado e responda ao comentário do seu gestor.',
        publishDate: now - 385 * DAY_MS,
        expireDate: now - 355 * DAY_MS,
        questionCount: 15,
      },
    ];
    this.all = this.cycles
      .filter(({ questionCount }) => questionCount)
      .flatMap((cycle) => this.createEvaluations(cycle));
  }

  private createEvaluations(cycle: EvaluationCycle): Evaluation[] {
    const { company } = this.world;
    const isOver = this.isOver(cycle);
    return company.people.flatMap((evaluated) => {
      const evaluator = company.findManagerOf(evaluated);
      if (!evaluated.active || !evaluator) return [];
      const id = cycle.id * 10_000 + evaluated.id;
      const { number, pick } = createRandomGenerator(id);
      const evaluation: Evaluation = { id, cycle, evaluated, evaluator, updatedOn: cycle.publishDate };
      // The demo users always have an evaluation left to fill in.
      const isDone = evaluated.id <= 3 ? isOver : number(10) < (isOver ? 9 : 4);
      if (isDone)
        Object.assign(evaluation, {
          answers: Array.from({ length: cycle.questionCount }, () => 2 + number(4)),
          comment: pick(comments),
          reply: isOver && evaluated.id > 3 && number(2) ? pick(replies) : undefined,
          updatedOn: cycle.publishDate + (1 + number(15)) * DAY_MS,
        });
      return [evaluation];
    });
  }

  getCycle(id: number): EvaluationCycle {
    const cycle = this.cycles.find((cycle) => cycle.id === id);
    if (!cycle) throw new HttpError(404, 'Esta avaliação não existe mais');
    return cycle;
  }

  isOver = ({ expireDate }: EvaluationCycle): boolean => expireDate <= Date.now();

  /** Ends a cycle early and notifies everybody who was evaluated of their result. */
  endCycle(cycle: EvaluationCycle): void {
    cycle.expireDate = Date.now();
    for (const evaluation of this.all) {
      const { id: resourceId, evaluated, evaluator: from, answers } = evaluation;
      if (evaluation.cycle === cycle && answers)
        this.world.live.sendNotification(evaluated, 'adfEvaluator', { from, resourceId });
    }
  }

  listEvaluationsBy(cycle: EvaluationCycle, evaluator: Person): Evaluation[] {
    return this.all.filter((evaluation) => evaluation.cycle === cycle && evaluation.evaluator === evaluator);
  }

  findEvaluationOf(cycle: EvaluationCycle, person: Person): Evaluation | undefined {
    return this.all.find((evaluation) => evaluation.cycle === cycle && evaluation.evaluated === person);
  }

  /** Throws an error unless the person is the evaluator or the evaluated person. */
  getEvaluation(id: number, person: Person): Evaluation {
    const found = this.all.find((evaluation) => evaluation.id === id);
    if (!found || ![found.evaluated, found.evaluator].includes(person))
      throw new HttpError(404, 'Esta avaliação não existe mais');
    return found;
  }

  /** Evaluators can always read their evaluations. The evaluated person can do so once the cycle is over. */
  canReadEvaluation({ evaluated, evaluator, cycle, answers }: Evaluation, person: Person): boolean {
    return !!answers && (person === evaluator || (person === evaluated && this.isOver(cycle)));
  }

  answer(
    { adfControlId, evaluatorComment, listQuestionTypeAnswer }: AdfAnswerTO,
    evaluator: Person,
  ): Evaluation {
    const evaluation = this.getEvaluationForEvaluator(adfControlId, evaluator);
    if (this.isOver(evaluation.cycle))
      throw new HttpError(409, 'Não é possivel responder a uma avaliação expirada!');
    if (!evaluatorComment) throw new HttpError(400, 'O comentário é obrigatório');
    const given = new Map(
      listQuestionTypeAnswer.map(({ questionTypeId, answer }) => [questionTypeId, answer]),
    );
    const answers = this.listQuestions(evaluation).map(({ id }) => Number(given.get(id)));
    if (!answers.every((answer) => POSSIBLE_GRADES.includes(answer)))
      throw new HttpError(400, 'Responda a todas as perguntas da avaliação');
    // If the evaluator has not changed the comment, the app sends back the HTML that it has received. This HTML must
    // not be stored: stored comments are plain text, so its tags would become visible.
    const isKept = evaluatorComment === toRichText(this.world.company, evaluation.comment ?? '');
    const comment = isKept ? evaluation.comment : evaluatorComment;
    return Object.assign(evaluation, { answers, comment, updatedOn: Date.now() });
  }

  replyToEvaluation(id: number, text: string, evaluated: Person): void {
    const evaluation = this.getEvaluation(id, evaluated);
    if (evaluation.evaluated !== evaluated || !this.canReadEvaluation(evaluation, evaluated))
      throw new HttpError(403, 'Sem permissão');
    if (!text) throw new HttpError(400, 'Insira um comentário válido');
    if (evaluation.reply) throw new HttpError(409, 'Você já comentou esta avaliação');
    evaluation.reply = text;
    this.world.live.sendNotification(evaluation.evaluator, 'adfEvaluated', {
      from: evaluated,
      resourceId: id,
    });
  }

  private getEvaluationForEvaluator(id: number, evaluator: Person): Evaluation {
    const evaluation = this.getEvaluation(id, evaluator);
    if (evaluation.evaluator !== evaluator) throw new HttpError(403, 'Sem permissão');
    return evaluation;
  }

  private listQuestions({ id, cycle, answers }: Evaluation): AdfQuestionTypeTO[] {
    return questions
      .slice(0, cycle.questionCount)
      .map((adfQuestion, i) => ({ id: id * 100 + i, adfQuestion, answer: answers?.[i] }));
  }

  toCycleTO({ questionCount: _length, ...cycle }: EvaluationCycle): AdfTO {
    return { ...cycle, expired: cycle.expireDate <= Date.now() };
  }

  toEvaluationTO(evaluation: Evaluation, reader: Person): AdfControlTO {
    const { id, cycle, evaluated, updatedOn, answers, comment, reply } = evaluation;
    const { company } = this.world;
    const html = (text?: string) =>
      text && this.canReadEvaluation(evaluation, reader) ? toRichText(company, text) : null;
    return {
      id,
      status: answers ? 'FINISHED' : 'PENDING_EVALUATOR',
      adf: this.toCycleTO(cycle),
      adfType: { title: 'Avaliação do gestor' },
      evaluated: company.toUserTO(evaluated),
      evaluatorComment: html(comment),
      evaluatedComment: html(reply),
      updatedOn,
    };
  }

  getQuestionnaireTO(id: number, evaluator: Person): AdfRevaluationTO {
    const evaluation = this.getEvaluationForEvaluator(id, evaluator);
    return {
      adfControl: this.toEvaluationTO(evaluation, evaluator),
      adfQuestionTypeList: this.listQuestions(evaluation),
      listScale: POSSIBLE_GRADES,
    };
  }

  getEvaluationResultTO(id: number, evaluatedId: number, reader: Person): AdfResultTO {
    const evaluation = this.getEvaluation(id, reader);
    const { answers = [], evaluated } = evaluation;
    if (evaluated.id !== evaluatedId || !this.canReadEvaluation(evaluation, reader))
      throw new HttpError(403, 'Sem permissão');
    return {
      value: Math.round((10 * answers.reduce((sum, answer) => sum + answer, 0)) / answers.length) / 10,
      aDFControl: this.toEvaluationTO(evaluation, reader),
      listADFUsersAnswers: this.listQuestions(evaluation).map(({ adfQuestion }, i) => ({
        adfQuestion,
        value: answers[i],
      })),
    };
  }

  /** Returns an evaluation whose result this person can read, as the evaluator or as the evaluated person. */
  findEvaluationThatPersonCanRead(person: Person, role: 'evaluated' | 'evaluator'): Evaluation | undefined {
    return this.all.find(
      (evaluation) =>
        evaluation[role] === person &&
        this.canReadEvaluation(evaluation, person) &&
        (role === 'evaluated' || !!evaluation.reply),
    );
  }

  canReadEvaluationWithId(id: number, person: Person): boolean {
    return this.all.some((evaluation) => evaluation.id === id && this.canReadEvaluation(evaluation, person));
  }
}

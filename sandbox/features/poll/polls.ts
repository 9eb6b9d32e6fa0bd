/*
 * Holds the polls with everybody's answers, decides who may see and manage them, and calculates
 * the results. The example polls, including their votes, are generated when the store is
 * constructed. Votes are kept per person and question, and counts, percentages and quiz scores are
 * derived from them on each request, so nothing has to be updated after a new answer. The general
 * lookups come from ContentStore, for which this class supplies the list, the visibility rule and
 * the error message.
 */
import type { PollTO, QuizResultTO } from '../../../src/pages/polls/records.ts';
import { DAY_MS, HOUR_MS } from '../../clock.ts';
import { type Comment, createComment } from '../../comments.ts';
import { ContentStore, omitEmptyList } from '../../content-store.ts';
import type { Person } from '../../seed/people.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import type { World } from '../../world.ts';
import { polls, type SeedPoll } from './seed.ts';

interface Question {
  id: number;
  title: string;
  /**
   * How many options must be chosen. 1 stands for exactly one, and higher numbers are a minimum.
   */
  least: number;
  /**
   * The position of the right option in the list, counted from 0, not its id.
   */
  right?: number;
  options?: { id: number; text: string }[];
}

interface Poll extends Pick<
  SeedPoll,
  'type' | 'preTitle' | 'title' | 'description' | 'picture' | 'showResults' | 'keywords'
> {
  id: number;
  authorId: number;
  /**
   * Without a group, the poll belongs to the whole company.
   */
  groupId?: number;
  hasCampaign: boolean;
  publishDate: number;
  /** The poll accepts no answers after this time. */
  endDate?: number;
  questions: Question[];
  /**
   * All answers, by the ids of the person and the question. An answer is a typed text or the ids of the chosen options.
   */
  votes: Map<number, Map<number, string | number[]>>;
  comments: Comment[];
}

const DEMO_EMPLOYEE_ID = 1;

/** The company's polls with their answers. */
export class PollStore extends ContentStore<Poll> {
  protected readonly notFoundMessage = 'A pesquisa não existe mais';
  readonly all: Poll[];
  private readonly world: World;

  constructor(world: World) {
    super();
    // Must be set before the next line, because createExamplePoll reads the company from it.
    this.world = world;
    this.all = polls.map((poll, i) => this.createExamplePoll(poll, i + 1));
  }

  listPollsVisibleTo(person: Person, groupId?: number): Poll[] {
    // Without a groupId, only polls outside groups match, since undefined is compared as well.
    // filter() returns a new array, so sorting it leaves the stored order alone.
    return this.all
      .filter((poll) => poll.groupId === groupId && this.isVisibleTo(poll, person))
      .sort((one, other) => other.publishDate - one.publishDate);
  }

  /**
   * Managers can end and delete polls. In a work group, the author of the poll and the creator of the group can, too.
   */
  canManagePoll({ authorId, groupId }: Poll, user: Person): boolean {
    const { company } = this.world;
    if (company.hasPermission(user, 'MANAGER_POLL')) return true;
    // If the group isn't found, its creator is undefined and matches nobody, which leaves the
    // poll's author.
    return groupId !== undefined && [authorId, company.findGroup(groupId)?.creatorId].includes(user.id);
  }

  /**
   * A poll without an end date never ends, because Infinity stands in for it.
   */
  isEnded = ({ endDate = Infinity }: Poll): boolean => endDate <= Date.now();

  toPollTO(poll: Poll, reader: Person): PollTO {
    const { company } = this.world;
    const { id, type, preTitle, title, description, picture = '/media/poll.svg', votes, groupId } = poll;
    // The 0 stands for "no group" and relies on no group having this id. The group's fields below
    // stay empty then.
    const group = company.findGroup(groupId ?? 0);
    const creator = group && company.findPerson(group.creatorId);
    return {
      id,
      type: type ?? 'POLL',
      preTitle,
      title,
      description,
      headlineImageTOMedium: company.toAbsoluteUrl(picture),
      creator: company.toAuthorTO(poll.authorId),
      publishDateString: new Date(poll.publishDate).toISOString(),
      comments: poll.comments.length,
      voteCount: votes.size,
      answered: votes.has(reader.id),
      finished: this.isEnded(poll),
      showResults: poll.showResults ?? false,
      newEntity: Date.now() - poll.publishDate < 7 * DAY_MS,
      keywordsTO: omitEmptyList(company.findKeywordsByName(poll.keywords)),
      hasValidRankCampaign: poll.hasCampaign,
      workGroupEntity: group !== undefined,
      workGroupTO: group && { id: group.id, name: group.name, creator: creator && company.toUserTO(creator) },
    };
  }

  /** The poll with its questions. Contains the votes only if the person may see them. */
  toFullPollTO(poll: Poll, reader: Person): PollTO {
    // In the order in which people answered, as a Map keeps the order of insertion.
    const votes = [...poll.votes.values()];
    // While the votes are hidden, options are sent without counts and free texts as an empty list.
    const isShown = poll.showResults || this.isEnded(poll);
    return {
      ...this.toPollTO(poll, reader),
      questions: poll.questions.map(({ id, title, least, options }) => ({
        id,
        title,
        multipleChoice: options !== undefined,
        maxAnswers: least,
        answers: options
          ? options.map((option) => {
              if (!isShown) return option;
              // The cast holds because questions with options are always stored with a list of
              // ids.
              const count = votes.filter((vote) => (vote.get(id) as number[]).includes(option.id)).length;
              // Rounded to one decimal: 1 of 3 votes gives 333 / 10 = 33.3. Without votes,
              // dividing by 1 gives 0 instead of NaN. If several options may be chosen, the
              // percentages can add up to more than 100.
              return { ...option, count, percent: Math.round((1000 * count) / (votes.length || 1)) / 10 };
            })
          : isShown
            ? votes.map((vote, i) => ({ id: i + 1, text: vote.get(id) as string })).slice(0, 40)
            : [],
      })),
    };
  }

  toQuizResultTO(poll: Poll, person: Person): QuizResultTO {
    // Counts a person's right answers. Only the first chosen option of a question is compared, and
    // a question without a right option never scores, because index -1 finds nothing.
    const right = (personId: number) =>
      poll.questions.filter(({ id, right, options }) => {
        const [chosen] = (poll.votes.get(personId)?.get(id) as number[] | undefined) ?? [];
        return chosen !== undefined && options?.[right ?? -1]?.id === chosen;
      }).length;
    const mine = right(person.id);
    const scores = [...poll.votes.keys()].map(right);
    return {
      title: Math.round((1000 * mine) / poll.questions.length) / 10,
      results: Array.from({ length: poll.questions.length + 1 }, (_, i) => poll.questions.length - i).map(
        (points) => ({
          title: `${points} de ${poll.questions.length} certas`,
          countPerson: scores.filter((score) => score === points).length,
          myResult: points === mine,
        }),
      ),
    };
  }

  isVisibleTo({ groupId }: Poll, person: Person): boolean {
    // The group may be undefined, so isGroupMember decides about polls for the whole company, too.
    return this.world.company.isGroupMember(person, groupId);
  }

  private createExamplePoll(poll: SeedPoll, id: number): Poll {
    const { company } = this.world;
    const { number, pick } = createRandomGenerator(id * 91);
    // The ids are built from the positions: the second question of poll 2 is 201, and its first
    // option is 2011. They stay unique with up to ten options per question.
    const questions = poll.questions.map(({ title, options, least = 1, right }, i): Question => ({
      id: id * 100 + i,
      title,
      least,
      right,
      options: options?.map((text, j) => ({ id: id * 1000 + i * 10 + j + 1, text })),
    }));
    const answer = ({ options, least }: Question) => {
      if (!options)
        return pick(['A lasanha da minha avó', 'Arroz de carreteiro', 'Nenhuma sugestão', 'Pão de queijo']);
      const start = number(options.length);
      // Takes neighboring options and continues at the beginning after the last one. With four
      // options, least = 2 and start = 3, these are the fourth and the first. They are distinct as
      // long as least doesn't exceed the number of options.
      return Array.from({ length: least }, (_, i) => options[(start + i) % options.length].id);
    };
    const groupId = company.findGroupByName(poll.group)?.id;
    // Person 1 can only be among the voters if the seed says that the poll is answered. Otherwise
    // the poll remains open for that person to try out.
    const members = company.people.filter(
      (person) =>
        person.active &&
        (person.id === DEMO_EMPLOYEE_ID ? poll.answered : true) &&
        company.isGroupMember(person, groupId),
    );
    // The additional place is for the vote of person 1, which comes on top of the number in the
    // seed. If there are fewer members, all of them vote.
    const voters = members.slice(0, poll.votes + (poll.answered ? 1 : 0));
    return {
      id,
      type: poll.type,
      preTitle: poll.preTitle,
      title: poll.title,
      description: poll.description,
      picture: poll.picture,
      keywords: poll.keywords,
      showResults: poll.showResults,
      authorId: poll.by,
      groupId,
      hasCampaign: poll.campaign ?? false,
      publishDate: Date.now() - poll.days * DAY_MS,
      endDate: poll.ended === undefined ? undefined : Date.now() - poll.ended * DAY_MS,
      questions,
      votes: new Map(
        voters.map(({ id }) => [id, new Map(questions.map((question) => [question.id, answer(question)]))]),
      ),
      comments: id === 1 ? [createComment(2, 'Feijoada na sexta, por favor!', Date.now() - HOUR_MS)] : [],
    };
  }
}

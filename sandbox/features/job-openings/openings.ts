import type { JobOpportunityCreateTO, JobOpportunityTO } from '../../../src/pages/job-openings/records.ts';
import { DAY_MS } from '../../clock.ts';
import { getNextId } from '../../content-store.ts';
import { HttpError } from '../../feature.ts';
import { toRichText } from '../../rich-text.ts';
import type { Person } from '../../seed/people.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import { parseTable } from '../../seed/table.ts';
import type { World } from '../../world.ts';

interface Opening {
  id: number;
  title: string;
  teamId?: number;
  location: string;
  salary: string;
  createdOn: number;
  text: string;
  isOpen: boolean;
  applicants: Set<number>;
}

/** The columns: age in days ("*" marks a closed opening), title, team, location, salary, text. */
const openingRows = parseTable(`
  1 | Coordenação de Dados | Dados | Matriz Caxias | R$ 9.500 | Você vai liderar seis pessoas e os painéis que a empresa inteira usa. Já trabalha com dados e gosta de explicar? Venha conversar com a gente.
  3 | Analista de Recrutamento | Recrutamento | Escritório Paulista | | Entrevistas, feiras e o programa de indicações. Vaga híbrida, três dias por semana em São Paulo.
  6 | Líder de Linha | Linha de Molhos | Fábrica Garibaldi | R$ 4.800 + adicional noturno | Turno da noite, equipe de doze pessoas. Damos o curso de liderança antes do começo.
  11 | Técnico de Qualidade | Qualidade | Fábrica Jundiaí | A combinar | Análises de laboratório e visitas a fornecedores.
  19 | Motorista Instrutor | Transportes | Armazém Curitiba | R$ 4.200 | Para quem dirige há anos conosco e quer ensinar quem chega.
  40 * | Consultor de Vendas | Vendas Serra | Matriz Caxias | Fixo e comissão | Carteira de 40 clientes na região da serra.
  55 * | Assistente de Tesouraria | Tesouraria | Matriz Caxias | R$ 3.100 | Contas a pagar e conciliação bancária.
`);

/** Stores the jobs that the company offers to its employees, the newest first. */
export class JobOpeningStore {
  private readonly world: World;
  readonly all: Opening[];

  constructor(world: World) {
    this.world = world;
    const { teams, people } = world.company;
    this.all = openingRows.map(([age, title, team, location, salary, text], i) => {
      const { number, pick } = createRandomGenerator(i + 70);
      return {
        id: openingRows.length - i,
        title,
        teamId: teams.find(({ name }) => name === team)?.id,
        location,
        salary,
        createdOn: Date.now() - parseInt(age) * DAY_MS,
        text,
        isOpen: !age.endsWith('*'),
        // The demo users have not applied yet.
        applicants: new Set(Array.from({ length: number(7) }, () => pick(people.slice(3)).id)),
      };
    });
  }

  getOpening(id: number): Opening {
    const opening = this.all.find((opening) => opening.id === id);
    if (!opening) throw new HttpError(404, 'Esta vaga não existe mais');
    return opening;
  }

  publishOpening({ description, teamId, ...opening }: JobOpportunityCreateTO): void {
    const added: Opening = {
      ...opening,
      id: getNextId(this.all),
      teamId: typeof teamId === 'number' ? teamId : undefined,
      text: description,
      createdOn: Date.now(),
      isOpen: true,
      applicants: new Set(),
    };
    this.all.unshift(added);
    const { company, live } = this.world;
    for (const personId of new Set(live.userIdsByPushToken.values())) {
      const person = company.findPerson(personId);
      if (person) live.sendNotification(person, 'jobOpportunity', this.notice(added));
    }
  }

  notice = ({ id: resourceId, title }: Opening) => ({ resourceId, label: `Nova vaga: <b>${title}</b>` });

  applyForJob(id: number, person: Person): void {
    const opening = this.getOpening(id);
    if (opening.applicants.has(person.id)) throw new HttpError(409, 'Você já se candidatou a esta vaga');
    if (!opening.isOpen) throw new HttpError(409, 'Esta vaga foi encerrada');
    opening.applicants.add(person.id);
  }

  toJobOpportunityTO(opening: Opening, reader: Person): JobOpportunityTO {
    const { id, title, teamId, location, salary, createdOn, text, isOpen, applicants } = opening;
    const { company } = this.world;
    const team = company.teams.find((team) => team.id === teamId);
    return {
      id,
      title,
      team: team && { id: team.id, name: team.name },
      location,
      salary,
      createdOn,
      description: toRichText(company, text),
      publicJobOpportunity: isOpen,
      userApplied: applicants.has(reader.id),
      usersApplied: company.hasPermission(reader, 'MANAGER_JOB_OPPORTUNITY')
        ? company.toUserTOs(applicants).map((user) => ({
            user,
            name: user.name,
            photoS3: user.photoS3,
            team: user.team,
          }))
        : undefined,
    };
  }
}

import Type from 'typebox';
import type { InformeRendimentoTO, PaycheckTO } from '../../src/pages/pay-documents/records.ts';
import { getMonthIndexInCompanyTime, getYearInCompanyTime } from '../clock.ts';
import { type Feature, HttpError } from '../feature.ts';
import { createPdf } from '../office.ts';
import { IdParams } from '../schemas.ts';
import type { Person } from '../seed/people.ts';
import { createRandomGenerator } from '../seed/random.ts';
import type { World } from '../world.ts';
import { formatMonth } from './time-card/days.ts';

const PAYSLIPS_PER_PERSON = 12;
const INCOME_STATEMENTS_PER_PERSON = 2;
const RESERVED_DOCUMENT_IDS_PER_PERSON = 100;

/** Amounts are calculated in cents. */
const formatCents = (cents: number): string =>
  (cents / 100).toLocaleString('pt-BR', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
const calculatePercentage = (cents: number, percent: number): number => Math.round((cents * percent) / 100);

interface PayslipLine {
  code: string;
  name: string;
  reference: string;
  cents: number;
  isEarned: boolean;
}

/** Returns the person's made-up salary. It stays the same when the sandbox restarts. */
export const getMonthlySalaryInCents = ({ id }: Person): number =>
  280_000 + createRandomGenerator(id).number(90) * 10_000;

/** The payslips of the last year and the income statements of two years. People only find their own documents. */
export class PayDocuments {
  private readonly world: World;
  private readonly readIds = new Set<number>();

  constructor(world: World) {
    this.world = world;
  }

  listPayDocumentsOf(user: Person): PaycheckTO[] {
    return Array.from({ length: PAYSLIPS_PER_PERSON + INCOME_STATEMENTS_PER_PERSON }, (_, i) =>
      this.createPayDocumentListEntry(user.id * RESERVED_DOCUMENT_IDS_PER_PERSON + i),
    );
  }

  markDocumentAsRead(id: number): void {
    this.readIds.add(id);
  }

  getPayslip(id: number, user: Person): PaycheckTO {
    this.requireOwnDocument(id, user, true);
    const { company } = this.world;
    const lines = this.createPayslipLines(user, id);
    const sum = (isEarned: boolean) =>
      lines.filter((line) => line.isEarned === isEarned).reduce((sum, { cents }) => sum + cents, 0);
    const [earned, deducted] = [sum(true), sum(false)];
    const employer = company.companies.find(({ id }) => id === user.companyId);
    return {
      ...this.createPayDocumentListEntry(id),
      nomeFantasia: employer?.name,
      cnpj: '12.345.678/0001-95',
      chapaString: '000',
      matricula: user.externalCode,
      name: user.fullName,
      cpf: user.cpf,
      descricaoSecao: user.department,
      jobTitle: user.jobTitle,
      detalhes: lines.map(({ code, name, reference, cents, isEarned }) => ({
        codEventoString: code,
        descricao: name,
        refString: reference,
        valorString: formatCents(cents),
        provDescBase: isEarned ? 'P' : 'D',
      })),
      totalProventosString: formatCents(earned),
      totalDescontosString: formatCents(deducted),
      totalLiquidoString: formatCents(earned - deducted),
      salarioString: formatCents(getMonthlySalaryInCents(user)),
      baseInssString: formatCents(earned),
      baseFgtsString: formatCents(earned),
      fgtsMesString: formatCents(calculatePercentage(earned, 8)),
      baseIrrfString: formatCents(earned - calculatePercentage(earned, 9)),
    };
  }

  getIncomeStatement(id: number, user: Person): InformeRendimentoTO {
    this.requireOwnDocument(id, user, false);
    const year = this.getIncomeStatementYear(id);
    const income = getMonthlySalaryInCents(user) * 12;
    const employer = this.world.company.companies.find(({ id }) => id === user.companyId);
    return {
      id,
      anoExercicio: year + 1,
      anoComp: year,
      company: { cnpj: '12.345.678/0001-95', razaoSocial: `${employer?.name} S.A.` },
      user: { cpf: user.cpf.replace(/\D/g, ''), fullName: user.fullName },
      natureza: 'Rendimentos do trabalho assalariado',
      campo_3_01: income / 100,
      campo_3_02: calculatePercentage(income, 9) / 100,
      campo_3_03: 0,
      campo_3_04: 0,
      campo_3_05: calculatePercentage(income, 6) / 100,
      campo_4_02: 320.5,
      campo_5_01: getMonthlySalaryInCents(user) / 100,
      campo_5_02: calculatePercentage(getMonthlySalaryInCents(user), 6) / 100,
      campo_5_03: 0,
      campo_7_01: 'Plano de saúde:\n  Titular: R$ 1.128,00\n  <b>Dependentes</b>: R$ 0,00',
    };
  }

  private createPayDocumentListEntry(id: number): PaycheckTO {
    const place = id % RESERVED_DOCUMENT_IDS_PER_PERSON;
    const lido = place > 0 || this.readIds.has(id);
    if (place >= PAYSLIPS_PER_PERSON)
      return { id, descricao: `Informe de rendimentos ${this.getIncomeStatementYear(id)}`, lido, tipo: 'ir' };
    const month = new Date(Date.UTC(getYearInCompanyTime(), getMonthIndexInCompanyTime() - 1 - place, 1));
    return { id, descricao: formatMonth(month), lido, tipo: 'paycheck' };
  }

  private getIncomeStatementYear(id: number): number {
    return getYearInCompanyTime() - 1 - ((id % RESERVED_DOCUMENT_IDS_PER_PERSON) - PAYSLIPS_PER_PERSON);
  }

  private createPayslipLines(user: Person, id: number): PayslipLine[] {
    const salary = getMonthlySalaryInCents(user);
    const hours = createRandomGenerator(id).number(9);
    const extra = Math.round((salary / 220) * 1.5 * hours);
    const earned = salary + extra;
    const line = (code: string, name: string, reference: string, cents: number, isEarned: boolean) => ({
      code,
      name,
      reference,
      cents,
      isEarned,
    });
    return [
      line('0001', 'Salário mensal', '30,00', salary, true),
      ...(hours ? [line('0051', 'Horas extras 50%', `${hours},00`, extra, true)] : []),
      line('0501', 'INSS', '9,00', calculatePercentage(earned, 9), false),
      line('0502', 'IRRF', '7,50', calculatePercentage(earned, 6), false),
      line('0610', 'Vale-transporte', '6,00', calculatePercentage(salary, 6), false),
      line('0620', 'Plano de saúde', '', 9_400, false),
    ];
  }

  private requireOwnDocument(id: number, user: Person, isPayslip: boolean): void {
    const place = id % RESERVED_DOCUMENT_IDS_PER_PERSON;
    if (
      Math.floor(id / RESERVED_DOCUMENT_IDS_PER_PERSON) !== user.id ||
      place >= PAYSLIPS_PER_PERSON + INCOME_STATEMENTS_PER_PERSON ||
      place < PAYSLIPS_PER_PERSON !== isPayslip
    )
      throw new HttpError(404, 'Documento não encontrado');
  }
}

export const feature: Feature = {
  calls: (api, world) => {
    const documents = world.get(PayDocuments);
    api.get('/timeCard/listUserPaycheck', ({ user }) => documents.listPayDocumentsOf(user));
    api.get('/timeCard/getPaycheckById/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      const payslip = documents.getPayslip(params.id, user);
      documents.markDocumentAsRead(params.id);
      return payslip;
    });
    api.get('/timeCard/ir/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      documents.getIncomeStatement(params.id, user),
    );

    // To export a payslip or an income statement as a PDF, the app sends all its figures. Only the id is used, so that
    // nobody can create a PDF with wrong figures.
    const ExportBody = Type.Object({ id: Type.Integer({ minimum: 1 }) });
    api.post('/timeCard/exportPaycheck', { schema: { body: ExportBody } }, ({ user, body }, reply) => {
      const slip = documents.getPayslip(body.id, user);
      const lines = slip.detalhes?.map(
        (item) =>
          `${item?.codEventoString} ${item?.descricao}: ${item?.provDescBase === 'D' ? '-' : ''}${item?.valorString}`,
      );
      const { type, content } = createPdf(
        [
          `# ${slip.nomeFantasia}`,
          `${slip.descricao} - ${slip.name}`,
          '',
          ...(lines ?? []),
          '',
          `Vencimentos: ${slip.totalProventosString}`,
          `Total de Descontos: ${slip.totalDescontosString}`,
          `# Valor Líquido: ${slip.totalLiquidoString}`,
        ].join('\n'),
      );
      return reply.type(type).send(content);
    });
    api.post(
      '/timeCard/exportInformeRendimento',
      { schema: { body: ExportBody } },
      ({ user, body }, reply) => {
        const { anoExercicio, anoComp, company, campo_3_01, campo_3_05 } = documents.getIncomeStatement(
          body.id,
          user,
        );
        const { type, content } = createPdf(
          [
            `# Informe de rendimentos ${anoExercicio}/${anoComp}`,
            `${company?.razaoSocial}`,
            user.fullName,
            '',
            `Total dos rendimentos: ${formatCents(Math.round(Number(campo_3_01) * 100))}`,
            `Imposto retido na fonte: ${formatCents(Math.round(Number(campo_3_05) * 100))}`,
          ].join('\n'),
        );
        return reply.type(type).send(content);
      },
    );
  },

  notices: {
    // The notification opens the latest payslip.
    paycheck: { findExample: ({ id }) => ({ resourceId: id * RESERVED_DOCUMENT_IDS_PER_PERSON }) },
  },

  pods: [
    {
      group: 'RH',
      podType: 'paycheck',
      podTypeForMobile: 'Paycheck',
      title: 'Contracheque',
      icon: 'fa-dollar-sign',
    },
  ],
};

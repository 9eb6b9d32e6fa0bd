/*
 * Turns one period of a vacation into its notice, with dates as timestamps, or its receipt, with
 * dates as text and a list of earnings and deductions. The caller must pass the vacation's owner
 * as the user, because the name, job and salary come from there. Both documents end the earning
 * year one day before its anniversary and count the first day of the period as a vacation day.
 */
import type {
  FeriasAvisoTO,
  FeriasReciboTO,
  ProventoDescontoTO,
} from '../../../src/pages/vacations/records.ts';
import { DAY_MS } from '../../clock.ts';
import type { Person } from '../../seed/people.ts';
import { getMonthlySalaryInCents } from '../paycheck.ts';
import { addYears, type Period, toUtcIsoDate, type Vacation } from './vacations.ts';

/**
 * Reverses the ISO parts, so 2025-06-01 becomes 01/06/2025.
 */
const formatUtcDate = (time: number): string => toUtcIsoDate(time).split('-').reverse().join('/');

/**
 * A period of 10 days from 1 June ends on 10 June, and the person returns on 11 June. The notice
 * is dated 30 days before the start, here 2 May.
 */
export const toVacationNoticeTO = (
  user: Person,
  { earningYearStart }: Vacation,
  period: Period,
): FeriasAvisoTO => ({
  companyCity: 'Caxias do Sul',
  aviso: period.start - 30 * DAY_MS,
  nome: user.fullName,
  externalCode: user.externalCode,
  numeroCtps: user.cpf.slice(0, 7),
  serieCtps: '0040',
  jobTitle: user.jobTitle,
  inicioPeriodoAquisitivo: earningYearStart,
  fimPeriodoAquisitivo: addYears(earningYearStart, 1) - DAY_MS,
  inicioFerias: period.start,
  fimFerias: period.start + (period.days - 1) * DAY_MS,
  volta: period.start + period.days * DAY_MS,
  aceitouTermosAviso: period.isNoticeAccepted ?? false,
});

/**
 * With a salary of 3000, 20 days and 10 sold days give 2000 + 666.67 for the vacation and 1000 +
 * 333.33 for the sold days. An advance adds 1500.
 */
function calculateVacationPay(user: Person, { days, sold, isAdvanced }: Period): ProventoDescontoTO[] {
  const salary = getMonthlySalaryInCents(user) / 100;
  const [pay, bonus] = [(salary / 30) * days, (salary / 30) * sold];
  // Amounts are rounded to cents only here, so the thirds are taken from unrounded values.
  const line = (codEvento: string, ref: string, descricao: string, valor: number, tipo = 'PROVENTO') => ({
    codEvento,
    ref,
    descricao,
    valor: Math.round(valor * 100) / 100,
    tipo,
  });
  return [
    line('0050', `${days},00`, 'Férias', pay),
    line('0051', '33,33', 'Adicional de 1/3 de férias', pay / 3),
    ...(sold
      ? [
          line('0055', `${sold},00`, 'Abono pecuniário', bonus),
          line('0056', '33,33', 'Adicional de 1/3 do abono', bonus / 3),
        ]
      : []),
    ...(isAdvanced ? [line('0060', '50,00', '1ª parcela do 13º salário', salary / 2)] : []),
    line('0901', '9,00', 'INSS sobre férias', pay * 0.12, 'DESCONTO'),
  ];
}

export const toVacationReceiptTO = (
  user: Person,
  { earningYearStart }: Vacation,
  period: Period,
): FeriasReciboTO => ({
  nome: user.fullName,
  externalCode: user.externalCode,
  jobTitle: user.jobTitle,
  setor: user.department,
  salario: getMonthlySalaryInCents(user) / 100,
  numeroCtps: user.cpf.slice(0, 7),
  serieCtps: '0040',
  inicioPeriodoAquisitivo: formatUtcDate(earningYearStart),
  fimPeriodoAquisitivo: formatUtcDate(addYears(earningYearStart, 1) - DAY_MS),
  abonoPecuniario: period.sold,
  inicioFerias: formatUtcDate(period.start),
  fimFerias: formatUtcDate(period.start + (period.days - 1) * DAY_MS),
  proventosDescontos: calculateVacationPay(user, period),
  aceitouTermosRecibo: period.isReceiptAccepted ?? false,
});

import type { UserTO } from '../../records/records';

interface PaycheckItemTO {
  codEventoString?: string;
  descricao?: string;
  refString?: string;
  valorString?: string;
  /** "P" for earnings, "D" for deductions. */
  provDescBase?: string;
}

/** A payslip or a yearly income statement. Amounts of money are texts that the server has already formatted. */
export interface PaycheckTO {
  id: number;
  descricao?: string;
  lido?: number | boolean;
  /** "paycheck" for a payslip. Any other value means a yearly income statement. */
  tipo?: string;
  nomeFantasia?: string;
  cnpj?: string;
  chapaString?: string;
  matricula?: string | number;
  name?: string;
  cpf?: string;
  descricaoSecao?: string;
  jobTitle?: string;
  detalhes?: (PaycheckItemTO | null)[] | null;
  totalProventosString?: string;
  totalDescontosString?: string;
  totalLiquidoString?: string;
  salarioString?: string;
  baseInssString?: string;
  baseFgtsString?: string;
  fgtsMesString?: string;
  baseIrrfString?: string;
}

/**
 * The yearly statement of income and withheld tax. The fields are named after the numbered boxes of the official form.
 */
export interface InformeRendimentoTO {
  id: number;
  anoExercicio?: string | number;
  anoComp?: string | number;
  company?: { cnpj?: string; razaoSocial?: string; name?: string } | null;
  user?: (Pick<UserTO, 'fullName'> & { cpf?: string }) | null;
  natureza?: string;
  campo_6_01_numero_processo?: string;
  campo_6_01_qtd_meses?: number;
  campo_6_01_natureza_rendimento?: string;
  /** Rich text. */
  campo_7_01?: string;
  /** The amounts of money in the boxes 3 to 6 of the official form. For example, `campo_3_01` is line 1 of box 3. */
  [campo: `campo_${3 | 4 | 5 | 6}_${string}`]: number | string | null | undefined;
}

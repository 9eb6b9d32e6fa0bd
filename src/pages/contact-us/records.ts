import type { CompanyDepartmentTO, DepartmentTO, FileTO, UserTO } from '../../records/records';

export type ContactUsStatus = 'OPEN' | 'INPROGRESS' | 'CLOSED';

/** What somebody has reported to the company. */
export interface ContactUsTO {
  id: number;
  protocol?: string;
  status?: ContactUsStatus;
  statusString?: string;
  type?: string;
  typeString?: string;
  classification?: string;
  subject?: string;
  /** This and all later texts are rich text. */
  textMessage?: string;
  anonymous?: boolean;
  createdOn?: string | number;
  /** Never shown of an anonymous report, whatever the server sends. */
  createdBy?: UserTO;
  companyDepartmentTO?: CompanyDepartmentTO;
  departmentTO?: DepartmentTO;
  relatedProtocol?: string;
  files?: FileTO[];
  /** The first reply: the analysis has begun. */
  info?: string;
  respondedInfoOn?: string | number;
  response?: string;
  respondedOn?: string | number;
  treatment?: string;
  conclusion?: string;
  contactUsQuestions?: ContactUsQuestionTO[];
  lastOpenContactUsQuestion?: ContactUsQuestionTO;
  hasPendingQuestions?: boolean;
  isReaded?: boolean;
  managerCommentsCount?: number;
}

/** What a manager asks the author, in plain text. */
export interface ContactUsQuestionTO {
  id: number;
  question: string;
  questionedOn?: string | number;
  answer?: string;
  answeredOn?: string | number;
}

/** What managers write among themselves. */
export interface ContactUsMessageTO {
  /** Rich text. */
  message: string;
  createdOn?: string | number;
  createdBy?: UserTO;
}

/** A new report. */
export interface ContactUsCreateTO {
  subject: string;
  textMessage: string;
  type: string;
  classification: string;
  occurredOn: string;
  anonymous: boolean;
  related: boolean;
  relatedProtocol: string;
  departmentId: number | '';
  companyDepartmentId: number | '';
  files: readonly FileTO[];
}

export interface ContactUsConfigurationTO {
  type: string;
  text?: string;
}

export interface ContactUsTypeItem {
  itemLabel: string;
  itemValue: string;
}

/** The type of report that accuses a person. */
export const COMPLAIN = 'COMPLAIN';

interface Classification {
  code: string;
  /** How a report shows it. */
  label: string;
  /** How the form offers it; without it the code is an older one. */
  choice?: string;
}

/** In the order of the form. */
export const classifications: readonly Classification[] = [
  {
    code: 'AGRESSAOFISICA',
    label: 'Agressão Física ou Discriminação',
    choice: 'Agressão física, discriminação ou demais comportamentos inadequados',
  },
  { code: 'ASSEDIOMORAL', label: 'Assédio Moral', choice: 'Assédio moral' },
  { code: 'ASSEDIOSEXUAL', label: 'Assédio Sexual', choice: 'Assédio sexual' },
  { code: 'CONFLITOINTERESSE', label: 'Conflito de Interesses', choice: 'Conflito de interesses' },
  {
    code: 'DANOBENS',
    label: 'Destruição ou Danos de Bens da Empresa',
    choice: 'Uso indevido, dano ou destruição de recursos da empresa',
  },
  {
    code: 'NAOCUMPRIMENTOPOLITICAS',
    label: 'Não Cumprimento de Políticas e Procedimentos Internos',
    choice: 'Não Cumprimento de Políticas e Procedimentos Internos',
  },
  {
    code: 'VAZAMENTO',
    label: 'Vazamento ou Uso Indevido de Informação',
    choice: 'Vazamento ou Uso Indevido de Informação',
  },
  {
    code: 'VIOLACAO',
    label: 'Violação de leis (trabalhistas, tributárias, ambientais ou demais)',
    choice: 'Violação de leis (trabalhistas, tributárias, ambientais ou demais)',
  },
  {
    code: 'FURTODESVIO',
    label: 'Furto ou Desvio de Materiais',
    choice: 'Desvio, furto ou roubo de materiais/produtos',
  },
  {
    code: 'FAVORECIMENTO',
    label: 'Favorecimento de Fornecedores ou Clientes',
    choice: 'Favorecimento de fornecedores ou clientes',
  },
  {
    code: 'USOINDEVIDORECURSOS',
    label: 'Uso Indevido de Recursos da Empresa',
    choice: 'Uso Indevido de Recursos da Empresa',
  },
  { code: 'OUTROS', label: 'Outros', choice: 'Outros' },
  { code: 'COMPORTAMENTOINADEQUADO', label: 'Comportamento Inadequado' },
  { code: 'IRREGULARIDADERELATORIO', label: 'Irregularidades nos Relatórios de Gestão' },
  { code: 'ROUBO', label: 'Roubo' },
  { code: 'VIOLACAOOUTRAS', label: 'Violação de Leis - Outras' },
  { code: 'VIOLACAOAMBIENTAL', label: 'Violação de Leis Ambientais' },
  { code: 'VIOLACAOTRABALHISTA', label: 'Violação de Leis Trabalhistas' },
  { code: 'VIOLACAOTRIBUTARIA', label: 'Violação de Leis Tributárias' },
];

export const getClassification = (wanted?: string): string =>
  classifications.find(({ code }) => code === wanted)?.label ?? '';

/** How each status looks: in a list as an icon, in the report as a word of that colour. */
export const reportStatuses: Readonly<
  Record<ContactUsStatus, { text: string; icon: string; color: string }>
> = {
  OPEN: { text: 'Aberta', icon: 'alert-circle', color: 'danger' },
  INPROGRESS: { text: 'Sendo Analisada', icon: 'cog', color: 'primary' },
  CLOSED: { text: 'Encerrada', icon: 'checkmark-circle', color: 'success' },
};

import type { CompanyDepartmentTO, DepartmentTO, FileTO, UserTO } from '../../records/records';

export type ContactUsStatus = 'OPEN' | 'INPROGRESS' | 'CLOSED';

/** A report that an employee sends to the company, such as a suggestion or a complaint about a colleague. */
export interface ContactUsTO {
  id: number;
  protocol?: string;
  status?: ContactUsStatus;
  statusString?: string;
  type?: string;
  typeString?: string;
  classification?: string;
  subject?: string;
  /** The description of the report, as HTML. `info`, `response`, `treatment` and `conclusion` are HTML, too. */
  textMessage?: string;
  anonymous?: boolean;
  createdOn?: string | number;
  /** The author. Never displayed for anonymous reports, even if the server sends the author. */
  createdBy?: UserTO;
  companyDepartmentTO?: CompanyDepartmentTO;
  departmentTO?: DepartmentTO;
  relatedProtocol?: string;
  files?: FileTO[];
  /** A manager's first reply to the author. Sending it starts the analysis of the report. */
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

/** A manager's question to the author of a report, with the author's answer. Both are plain text. */
export interface ContactUsQuestionTO {
  id: number;
  question: string;
  questionedOn?: string | number;
  answer?: string;
  answeredOn?: string | number;
}

/** A manager's comment on a report. Only managers can see it. */
export interface ContactUsMessageTO {
  /** HTML. */
  message: string;
  createdOn?: string | number;
  createdBy?: UserTO;
}

/** A new report, as the form sends it. */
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

/** The type of a report about somebody's misconduct. Only these reports have a classification. */
export const COMPLAINT_REPORT_TYPE = 'COMPLAIN';

interface Classification {
  code: string;
  /** The name that is displayed in the details of a report. */
  label: string;
  /** The name in the form. Undefined for old classifications, which can't be chosen for new reports. */
  formLabel?: string;
}

/** The form for new reports lists the classifications in this order. */
export const classifications: readonly Classification[] = [
  {
    code: 'AGRESSAOFISICA',
    label: 'Agressão Física ou Discriminação',
    formLabel: 'Agressão física, discriminação ou demais comportamentos inadequados',
  },
  { code: 'ASSEDIOMORAL', label: 'Assédio Moral', formLabel: 'Assédio moral' },
  { code: 'ASSEDIOSEXUAL', label: 'Assédio Sexual', formLabel: 'Assédio sexual' },
  { code: 'CONFLITOINTERESSE', label: 'Conflito de Interesses', formLabel: 'Conflito de interesses' },
  {
    code: 'DANOBENS',
    label: 'Destruição ou Danos de Bens da Empresa',
    formLabel: 'Uso indevido, dano ou destruição de recursos da empresa',
  },
  {
    code: 'NAOCUMPRIMENTOPOLITICAS',
    label: 'Não Cumprimento de Políticas e Procedimentos Internos',
    formLabel: 'Não Cumprimento de Políticas e Procedimentos Internos',
  },
  {
    code: 'VAZAMENTO',
    label: 'Vazamento ou Uso Indevido de Informação',
    formLabel: 'Vazamento ou Uso Indevido de Informação',
  },
  {
    code: 'VIOLACAO',
    label: 'Violação de leis (trabalhistas, tributárias, ambientais ou demais)',
    formLabel: 'Violação de leis (trabalhistas, tributárias, ambientais ou demais)',
  },
  {
    code: 'FURTODESVIO',
    label: 'Furto ou Desvio de Materiais',
    formLabel: 'Desvio, furto ou roubo de materiais/produtos',
  },
  {
    code: 'FAVORECIMENTO',
    label: 'Favorecimento de Fornecedores ou Clientes',
    formLabel: 'Favorecimento de fornecedores ou clientes',
  },
  {
    code: 'USOINDEVIDORECURSOS',
    label: 'Uso Indevido de Recursos da Empresa',
    formLabel: 'Uso Indevido de Recursos da Empresa',
  },
  { code: 'OUTROS', label: 'Outros', formLabel: 'Outros' },
  { code: 'COMPORTAMENTOINADEQUADO', label: 'Comportamento Inadequado' },
  { code: 'IRREGULARIDADERELATORIO', label: 'Irregularidades nos Relatórios de Gestão' },
  { code: 'ROUBO', label: 'Roubo' },
  { code: 'VIOLACAOOUTRAS', label: 'Violação de Leis - Outras' },
  { code: 'VIOLACAOAMBIENTAL', label: 'Violação de Leis Ambientais' },
  { code: 'VIOLACAOTRABALHISTA', label: 'Violação de Leis Trabalhistas' },
  { code: 'VIOLACAOTRIBUTARIA', label: 'Violação de Leis Tributárias' },
];

/** Returns the label of a classification, such as "Assédio Moral", or an empty text if the code is unknown. */
export const getClassification = (classificationCode?: string): string =>
  classifications.find(({ code }) => code === classificationCode)?.label ?? '';

export const reportStatuses: Readonly<
  Record<ContactUsStatus, { text: string; icon: string; color: string }>
> = {
  OPEN: { text: 'Aberta', icon: 'alert-circle', color: 'danger' },
  INPROGRESS: { text: 'Sendo Analisada', icon: 'cog', color: 'primary' },
  CLOSED: { text: 'Encerrada', icon: 'checkmark-circle', color: 'success' },
};

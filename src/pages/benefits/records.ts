import type { FileTO, UserTO } from '../../records/records';

type Timestamp = string | number;

/** A request to HR, with its status and the people who have handled it. */
export interface ErpRequestDetailTO {
  id?: number;
  status: string;
  kitCracha?: boolean;
  planoDeSaude?: string;
  planoOdontologico?: string;
  dependente?: { nome?: string; grauParentesco?: string };
  rotas?: { erpRotaId?: { linha?: string }; qtd?: number }[];
  cancelledBy?: UserTO;
  cancelledOn?: Timestamp;
  inProgressBy?: UserTO;
  inProgressOn?: Timestamp;
  waitingUserBy?: UserTO;
  waitingUserOn?: Timestamp;
  finishedBy?: UserTO;
  finishedOn?: Timestamp;
  /** The reason for a rejection, as HTML. */
  message?: string;
  inUrnOn?: Timestamp;
  value?: number | string;
  files?: FileTO[];
}

/**
 * The part of the API path after "/erp/request/" for each type of request. The keys are the server's names of the
 * types.
 */
export const requestPaths: Readonly<Record<string, string | undefined>> = {
  Crachá: 'cracha',
  'Plano de Saúde': 'planoSaude',
  'Plano Odontológico': 'planoOdonto',
  'Plano de Saúde Dependente': 'planoSaude/dependente',
  'Plano Odontológico Dependente': 'planoOdonto/dependente',
  'Material Escolar': 'materialEscolar',
  'Mensalidade Escolar': 'mensalidadeEscolar',
  'Auxílio Moradia': 'moradia',
  'Auxílio Creche': 'creche',
  'Seguro de Vida': 'seguroVida',
  'Previdência Privada': 'previdenciaPrivada',
  'Auxílio Vale Transporte': 'valeTransporte',
};

import dayjs from 'dayjs';
import utc from 'dayjs/plugin/utc';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import type { FullUserTO } from '../records';

dayjs.extend(utc);

/** A label with its value, such as "CEP" with "50030-000". */
export interface Field {
  label: string;
  /** The label comes from the server's record, so it is not translated. */
  hasOwnLabel?: boolean;
  value?: string;
  /** Displayed after the value if data is missing, such as "Não informado". */
  note?: string;
}

export interface Section {
  title: string;
  fields: Field[];
}

type Text = string | null | undefined;

const MISSING = 'Não informado';

/** Creates a field that is always displayed. If its value is missing, it has a note. */
const field = (label: string, value: Text, isMissing = !value, note = MISSING): Field => ({
  label,
  value: value ?? '',
  note: isMissing ? note : undefined,
});

/** Creates a field only if there is a value. */
const optional = (label: string, value: Text): Field[] => (value ? [field(label, value)] : []);

const words = (...parts: Text[]): string => parts.filter(Boolean).join(' ');
/** Returns a city with its state, such as "Recife - PE". */
const cityOf = (name: Text, state: Text): string => words(name && `${name} -`, state);

/**
 * The server sends a day as an instant at midnight, in UTC or in a time zone west of it. Read in UTC, it is the right
 * day, whatever the device's time zone.
 */
function day(instant: string | number | undefined, format = 'DD/MM/YYYY'): string {
  const time = dayjs.utc(instant ?? null);
  return time.isValid() ? time.format(format) : '';
}

/** Company and contact data. The email address and mobile number are private: only some users may see them. */
export function workFields(user: FullUserTO, includesPrivateData: boolean): Field[] {
  return [
    field('Empresa', user.company, !user.company, 'Não informada'),
    ...optional('Unidade', user.companyDepartment),
    ...optional('Departamento', user.department),
    ...optional('Time', user.team),
    ...(includesPrivateData ? [field('Email', user.email)] : []),
    ...optional('Telefone Corporativo', user.telephoneNumber),
    ...optional('Ramal', user.telephone_extension),
    ...(includesPrivateData ? optional('Telefone Celular', user.mobileNumber) : []),
    ...optional('Aniversário', day(user.birthday, user.preferredLocale === 'en-US' ? 'MMM/DD' : 'DD/MMM')),
  ];
}

export function personalSection(user: FullUserTO, codeLabel: string, showCpf: boolean): Section {
  return {
    title: 'Informações Pessoais',
    fields: [
      field(codeLabel, user.externalCode),
      ...(showCpf ? [field('CPF', user.cpf)] : []),
      field('Endereço', user.streetAddress),
      field('CEP', user.zipCode),
      field('Cidade', user.city),
      field('UF', user.state),
      field('País', user.country),
    ],
  };
}

/** Data from the company's HR system. If the company has one, these sections replace `personalSection`. */
export function hrSections(user: FullUserTO, codeLabel: string): Section[] {
  const personalData = user.erpDadosPessoais ?? {};
  const address = user.erpEndereco ?? {};
  const rg = user.erpRg ?? {};
  const cnh = user.erpCnh ?? {};
  const ctps = user.erpCtps ?? {};
  const voter = user.erpTituloEleitor ?? {};
  const passport = user.erpPassaporte ?? {};
  const district = new PersonNamePipe().transform(address.tipoBairro) ?? '';
  const zoneAndSection = [
    voter.zona && `Zona ${voter.zona}`,
    voter.secaoEleitoral && `Seção ${voter.secaoEleitoral}`,
  ];
  return [
    {
      title: 'Corporativo',
      fields: [
        field(codeLabel, user.externalCode),
        field('Estado Civil', personalData.estadoCivil),
        field('Sexo', personalData.sexo),
        field('Grau de Instrução', personalData.grauInstrucao),
        field('CPF', personalData.cpf),
      ],
    },
    {
      title: 'Endereço',
      fields: [
        field('Rua', words(address.tipoRua, address.rua, address.numero, address.complemento), !address.rua),
        { ...field(district, address.bairro), hasOwnLabel: true },
        field('Cidade', cityOf(address.cidade, address.uf)),
        field('CEP', address.cep),
      ],
    },
    {
      title: 'Carteira de Identidade',
      fields: [
        field('Número', rg.numero),
        field('Emissão', day(rg.dataEmissao)),
        field('Emissor', cityOf(rg.orgaoEmissor, rg.uf)),
      ],
    },
    {
      title: 'Carteira de Habilitação',
      fields: [
        field('Número', cnh.numero),
        field('Categoria', cnh.tipo),
        field('Emissão', day(cnh.dataEmissao)),
        field('Validade', day(cnh.dataValidade)),
        field('Emissor', words(cnh.orgaoEmissor, cnh.uf), !cnh.orgaoEmissor),
      ],
    },
    {
      title: 'Carteira de Trabalho',
      fields: [
        field('Número', ctps.numero),
        field('Série', ctps.serie),
        field('Emissão', day(ctps.dataEmissao)),
        field('Emissor', cityOf(ctps.cidade, ctps.uf)),
      ],
    },
    {
      title: 'Título de Eleitor',
      fields: [
        field('Número', voter.numero),
        field('Zona / Seção', zoneAndSection.filter(Boolean).join(' / ')),
        field('Emissão', day(voter.dataEmissao)),
        field('Emissor', voter.uf),
      ],
    },
    {
      title: 'Passaporte',
      fields: [
        field('Número', passport.numero),
        field('Emissão', day(passport.dataEmissao)),
        field('Validade', day(passport.dataValidade)),
      ],
    },
  ];
}

export const emergencySection = (user: FullUserTO): Section => ({
  title: 'Contato de Emergência',
  fields: [
    field('Nome', user.emergencyContactName),
    field('Telefone', user.emergencyContactPhone),
    field('Grau de Parentesco', user.emergencyContactKinship),
  ],
});

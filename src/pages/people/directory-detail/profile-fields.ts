import dayjs from 'dayjs';
import utc from 'dayjs/plugin/utc';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import type { FullUserTO } from '../records';

dayjs.extend(utc);

/** A label with its value, such as "Rua" (street) with "Aurora". */
export interface ProfileField {
  label: string;
  /** True if the label comes from the server and is therefore not translated. */
  isLabelFromServer?: boolean;
  value?: string;
  /** A note that data is missing, such as "Não informado" (not provided). Displayed after the value. */
  missingDataText?: string;
}

export interface ProfileSection {
  title: string;
  fields: ProfileField[];
}

type OptionalText = string | null | undefined;

const NOT_PROVIDED_TEXT = 'Não informado';

/** Creates a field that is always displayed, with a note if its value is missing. */
const createField = (
  label: string,
  value: OptionalText,
  isMissing = !value,
  note = NOT_PROVIDED_TEXT,
): ProfileField => ({
  label,
  value: value ?? '',
  missingDataText: isMissing ? note : undefined,
});

/** Creates a field only if there is a value. */
const createOptionalField = (label: string, value: OptionalText): ProfileField[] =>
  value ? [createField(label, value)] : [];

const joinWords = (...parts: OptionalText[]): string => parts.filter(Boolean).join(' ');
/** Returns a city with its state, such as "Recife - PE". */
const formatCity = (cityName: OptionalText, state: OptionalText): string =>
  joinWords(cityName && `${cityName} -`, state);

/**
 * Formats a date from the server. The server sends dates as midnight in UTC or in Brazil, so the date is always correct
 * in UTC.
 */
function formatDay(dateFromServer: string | number | undefined, format = 'DD/MM/YYYY'): string {
  const time = dayjs.utc(dateFromServer ?? null);
  return time.isValid() ? time.format(format) : '';
}

/** Returns the person's company and contact data. The email address and the mobile number are private data. */
export function listCompanyAndContactFields(user: FullUserTO, includesPrivateData: boolean): ProfileField[] {
  return [
    createField('Empresa', user.company, !user.company, 'Não informada'),
    ...createOptionalField('Unidade', user.companyDepartment),
    ...createOptionalField('Departamento', user.department),
    ...createOptionalField('Time', user.team),
    ...(includesPrivateData ? [createField('Email', user.email)] : []),
    ...createOptionalField('Telefone Corporativo', user.telephoneNumber),
    ...createOptionalField('Ramal', user.telephone_extension),
    ...(includesPrivateData ? createOptionalField('Telefone Celular', user.mobileNumber) : []),
    ...createOptionalField(
      'Aniversário',
      formatDay(user.birthday, user.preferredLocale === 'en-US' ? 'MMM/DD' : 'DD/MMM'),
    ),
  ];
}

export function createPersonalSection(
  user: FullUserTO,
  externalCodeLabel: string,
  showsTaxNumber: boolean,
): ProfileSection {
  return {
    title: 'Informações Pessoais',
    fields: [
      createField(externalCodeLabel, user.externalCode),
      ...(showsTaxNumber ? [createField('CPF', user.cpf)] : []),
      createField('Endereço', user.streetAddress),
      createField('CEP', user.zipCode),
      createField('Cidade', user.city),
      createField('UF', user.state),
      createField('País', user.country),
    ],
  };
}

/**
 * Creates the sections with data from the company's HR system. Companies without an HR system use
 * `createPersonalSection`.
 */
export function createHrSections(user: FullUserTO, externalCodeLabel: string): ProfileSection[] {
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
        createField(externalCodeLabel, user.externalCode),
        createField('Estado Civil', personalData.estadoCivil),
        createField('Sexo', personalData.sexo),
        createField('Grau de Instrução', personalData.grauInstrucao),
        createField('CPF', personalData.cpf),
      ],
    },
    {
      title: 'Endereço',
      fields: [
        createField(
          'Rua',
          joinWords(address.tipoRua, address.rua, address.numero, address.complemento),
          !address.rua,
        ),
        { ...createField(district, address.bairro), isLabelFromServer: true },
        createField('Cidade', formatCity(address.cidade, address.uf)),
        createField('CEP', address.cep),
      ],
    },
    {
      title: 'Carteira de Identidade',
      fields: [
        createField('Número', rg.numero),
        createField('Emissão', formatDay(rg.dataEmissao)),
        createField('Emissor', formatCity(rg.orgaoEmissor, rg.uf)),
      ],
    },
    {
      title: 'Carteira de Habilitação',
      fields: [
        createField('Número', cnh.numero),
        createField('Categoria', cnh.tipo),
        createField('Emissão', formatDay(cnh.dataEmissao)),
        createField('Validade', formatDay(cnh.dataValidade)),
        createField('Emissor', joinWords(cnh.orgaoEmissor, cnh.uf), !cnh.orgaoEmissor),
      ],
    },
    {
      title: 'Carteira de Trabalho',
      fields: [
        createField('Número', ctps.numero),
        createField('Série', ctps.serie),
        createField('Emissão', formatDay(ctps.dataEmissao)),
        createField('Emissor', formatCity(ctps.cidade, ctps.uf)),
      ],
    },
    {
      title: 'Título de Eleitor',
      fields: [
        createField('Número', voter.numero),
        createField('Zona / Seção', zoneAndSection.filter(Boolean).join(' / ')),
        createField('Emissão', formatDay(voter.dataEmissao)),
        createField('Emissor', voter.uf),
      ],
    },
    {
      title: 'Passaporte',
      fields: [
        createField('Número', passport.numero),
        createField('Emissão', formatDay(passport.dataEmissao)),
        createField('Validade', formatDay(passport.dataValidade)),
      ],
    },
  ];
}

export const createEmergencySection = (user: FullUserTO): ProfileSection => ({
  title: 'Contato de Emergência',
  fields: [
    createField('Nome', user.emergencyContactName),
    createField('Telefone', user.emergencyContactPhone),
    createField('Grau de Parentesco', user.emergencyContactKinship),
  ],
});

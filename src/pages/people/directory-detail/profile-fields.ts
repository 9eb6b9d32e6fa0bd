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
const createProfileField = (
  label: string,
  value: OptionalText,
  isMissing = !value,
  note = NOT_PROVIDED_TEXT,
): ProfileField => ({
  label,
  value: value ?? '',
  missingDataText: isMissing ? note : undefined,
});

const createProfileFieldIfFilled = (label: string, value: OptionalText): ProfileField[] =>
  value ? [createProfileField(label, value)] : [];

const joinNonEmptyTexts = (...parts: OptionalText[]): string => parts.filter(Boolean).join(' ');
/** Returns a city with its state, such as "Recife - PE". */
const formatCityWithState = (cityName: OptionalText, state: OptionalText): string =>
  joinNonEmptyTexts(cityName && `${cityName} -`, state);

/**
 * Formats a date from the server. The server sends dates as midnight in UTC or in Brazil, so the date is always correct
 * in UTC.
 */
function formatServerDate(dateFromServer: string | number | undefined, format = 'DD/MM/YYYY'): string {
  const time = dayjs.utc(dateFromServer ?? null);
  return time.isValid() ? time.format(format) : '';
}

/** Returns the person's company and contact data. The email address and the mobile number are private data. */
export function listCompanyAndContactFields(user: FullUserTO, includesPrivateData: boolean): ProfileField[] {
  return [
    createProfileField('Empresa', user.company, !user.company, 'Não informada'),
    ...createProfileFieldIfFilled('Unidade', user.companyDepartment),
    ...createProfileFieldIfFilled('Departamento', user.department),
    ...createProfileFieldIfFilled('Time', user.team),
    ...(includesPrivateData ? [createProfileField('Email', user.email)] : []),
    ...createProfileFieldIfFilled('Telefone Corporativo', user.telephoneNumber),
    ...createProfileFieldIfFilled('Ramal', user.telephone_extension),
    ...(includesPrivateData ? createProfileFieldIfFilled('Telefone Celular', user.mobileNumber) : []),
    ...createProfileFieldIfFilled(
      'Aniversário',
      formatServerDate(user.birthday, user.preferredLocale === 'en-US' ? 'MMM/DD' : 'DD/MMM'),
    ),
  ];
}

export function createPersonalDataSection(
  user: FullUserTO,
  externalCodeLabel: string,
  showsTaxNumber: boolean,
): ProfileSection {
  return {
    title: 'Informações Pessoais',
    fields: [
      createProfileField(externalCodeLabel, user.externalCode),
      ...(showsTaxNumber ? [createProfileField('CPF', user.cpf)] : []),
      createProfileField('Endereço', user.streetAddress),
      createProfileField('CEP', user.zipCode),
      createProfileField('Cidade', user.city),
      createProfileField('UF', user.state),
      createProfileField('País', user.country),
    ],
  };
}

/**
 * Creates the sections with data from the company's HR system. Companies without an HR system use
 * `createPersonalDataSection`.
 */
export function createHrDataSections(user: FullUserTO, externalCodeLabel: string): ProfileSection[] {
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
        createProfileField(externalCodeLabel, user.externalCode),
        createProfileField('Estado Civil', personalData.estadoCivil),
        createProfileField('Sexo', personalData.sexo),
        createProfileField('Grau de Instrução', personalData.grauInstrucao),
        createProfileField('CPF', personalData.cpf),
      ],
    },
    {
      title: 'Endereço',
      fields: [
        createProfileField(
          'Rua',
          joinNonEmptyTexts(address.tipoRua, address.rua, address.numero, address.complemento),
          !address.rua,
        ),
        { ...createProfileField(district, address.bairro), isLabelFromServer: true },
        createProfileField('Cidade', formatCityWithState(address.cidade, address.uf)),
        createProfileField('CEP', address.cep),
      ],
    },
    {
      title: 'Carteira de Identidade',
      fields: [
        createProfileField('Número', rg.numero),
        createProfileField('Emissão', formatServerDate(rg.dataEmissao)),
        createProfileField('Emissor', formatCityWithState(rg.orgaoEmissor, rg.uf)),
      ],
    },
    {
      title: 'Carteira de Habilitação',
      fields: [
        createProfileField('Número', cnh.numero),
        createProfileField('Categoria', cnh.tipo),
        createProfileField('Emissão', formatServerDate(cnh.dataEmissao)),
        createProfileField('Validade', formatServerDate(cnh.dataValidade)),
        createProfileField('Emissor', joinNonEmptyTexts(cnh.orgaoEmissor, cnh.uf), !cnh.orgaoEmissor),
      ],
    },
    {
      title: 'Carteira de Trabalho',
      fields: [
        createProfileField('Número', ctps.numero),
        createProfileField('Série', ctps.serie),
        createProfileField('Emissão', formatServerDate(ctps.dataEmissao)),
        createProfileField('Emissor', formatCityWithState(ctps.cidade, ctps.uf)),
      ],
    },
    {
      title: 'Título de Eleitor',
      fields: [
        createProfileField('Número', voter.numero),
        createProfileField('Zona / Seção', zoneAndSection.filter(Boolean).join(' / ')),
        createProfileField('Emissão', formatServerDate(voter.dataEmissao)),
        createProfileField('Emissor', voter.uf),
      ],
    },
    {
      title: 'Passaporte',
      fields: [
        createProfileField('Número', passport.numero),
        createProfileField('Emissão', formatServerDate(passport.dataEmissao)),
        createProfileField('Validade', formatServerDate(passport.dataValidade)),
      ],
    },
  ];
}

export const createEmergencyContactSection = (user: FullUserTO): ProfileSection => ({
  title: 'Contato de Emergência',
  fields: [
    createProfileField('Nome', user.emergencyContactName),
    createProfileField('Telefone', user.emergencyContactPhone),
    createProfileField('Grau de Parentesco', user.emergencyContactKinship),
  ],
});

import type {
  CompanyDepartmentTO,
  CompanyTO,
  DepartmentTO,
  ErpDependenteTO,
  JobTitleTO,
  KeywordTO,
  LoggedUserMobileTO,
  UserTO,
} from '../../records/records';

/** A person's complete profile. Fields that the signed-in user has no permission to see are missing. */
export interface FullUserTO extends UserTO {
  middleName?: string;
  email?: string | null;
  photoBackgroundS3?: string;
  companyTO?: CompanyTO;
  companyDepartmentTO?: CompanyDepartmentTO;
  departmentTO?: DepartmentTO;
  jobTitleTO?: JobTitleTO;
  telephoneNumber?: string;
  telephone_extension?: string;
  mobileNumber?: string;
  birthday?: string | number;
  birthdayFullString?: string;
  preferredLocale?: LoggedUserMobileTO['preferredLocale'];
  /** The personal summary, as HTML. */
  description?: string;
  keywords?: KeywordTO[];
  /** The ids of `keywords`. The profile form sends these ids back to the server. */
  keywordsId?: number[];
  cpf?: string;
  gender?: string;
  allergies?: string;
  smoker?: boolean;
  hasSnoring?: boolean;
  countryTO?: CountryTO;
  country?: string;
  state?: string;
  city?: string;
  zipCode?: string;
  streetAddress?: string;
  emergencyContactName?: string;
  emergencyContactPhone?: string;
  emergencyContactKinship?: string;
  erpDadosPessoais?: ErpDadosPessoaisTO;
  erpEndereco?: ErpEnderecoTO;
  erpRg?: ErpRgTO;
  erpCnh?: ErpCnhTO;
  erpCtps?: ErpCtpsTO;
  erpTituloEleitor?: ErpTituloEleitorTO;
  erpPassaporte?: ErpPassaporteTO;
  erpDependentes?: ErpDependenteTO[];
}

export interface CountryTO {
  code: string;
  name: string;
  /**
   * The names of the country's states. If the server returns no names, the state is a text field in the profile form.
   */
  states: string[];
}

export interface ExpertiseBadgeUserTO {
  /** True if the person has earned the badge. */
  expertise?: boolean;
  expertiseBadge?: { title: string };
}

/** A group of a person's conference appointments, with a title. */
export interface TrainingGroupTO {
  title: string;
  listInviteeAppointments: {
    title: string;
    status?: string;
    meetingSlots?: { labelDateFull: string };
  }[];
}

/** Personal data from the company's HR system. Dates from this system are timestamps at midnight. */
export interface ErpDadosPessoaisTO {
  estadoCivil?: string;
  sexo?: string;
  grauInstrucao?: string;
  cpf?: string;
}

export interface ErpEnderecoTO {
  tipoRua?: string;
  rua?: string;
  numero?: string;
  complemento?: string;
  tipoBairro?: string;
  bairro?: string;
  cidade?: string;
  uf?: string;
  cep?: string;
}

export interface ErpRgTO {
  numero?: string;
  dataEmissao?: string | number;
  orgaoEmissor?: string;
  uf?: string;
}

export interface ErpCnhTO extends ErpRgTO {
  tipo?: string;
  dataValidade?: string | number;
}

export interface ErpCtpsTO {
  numero?: string;
  serie?: string;
  dataEmissao?: string | number;
  cidade?: string;
  uf?: string;
}

export interface ErpTituloEleitorTO {
  numero?: string;
  zona?: string;
  secaoEleitoral?: string;
  dataEmissao?: string | number;
  uf?: string;
}

export interface ErpPassaporteTO {
  numero?: string;
  dataEmissao?: string | number;
  dataValidade?: string | number;
}

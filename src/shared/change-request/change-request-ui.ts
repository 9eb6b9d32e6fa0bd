import { ChoiceField, StateField } from '../form/choice-field';
import { DateField } from '../form/date/date-field';
import { formUi } from '../form/form-ui';
import { MaskDirective } from '../form/mask';
import { ui } from '../ui';
import { ChangeRequestForm } from './change-request-form';
import { CityField } from './city-field';

/** The components that the templates of all change request forms need. */
export const changeRequestUi = [
  ui,
  formUi,
  ChangeRequestForm,
  ChoiceField,
  CityField,
  DateField,
  MaskDirective,
  StateField,
] as const;

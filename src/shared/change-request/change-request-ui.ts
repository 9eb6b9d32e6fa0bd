import { DateField } from '../form/date-field';
import { formUi } from '../form/form-ui';
import { StateField } from '../form/state-field';
import { ui } from '../ui';
import { ChangeRequestForm } from './change-request-form';

/** What the template of every form for HR needs. */
export const changeRequestUi = [ui, formUi, ChangeRequestForm, DateField, StateField] as const;

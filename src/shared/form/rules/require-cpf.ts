import { type SchemaPath, validate } from '@angular/forms/signals';
import { validaCPF } from '../../../records/cpf';

export const INVALID_CPF_TEXT = 'Insira um CPF válido';

/** Requires a CPF with correct check digits. An empty field is valid. */
export function requireValidCpf(field: SchemaPath<string>): void {
  validate(field, ({ value }) =>
    !value() || validaCPF(value()) ? undefined : { kind: 'cpf', message: INVALID_CPF_TEXT },
  );
}

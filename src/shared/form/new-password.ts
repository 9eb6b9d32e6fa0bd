import { afterNextRender, Component, ElementRef, inject, input } from '@angular/core';
import { type FieldTree, FormField, type SchemaFn, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { isValidPassword } from '../../records/account-rules';
import { ui } from '../ui';
import { errorsWhileTyping } from './errors-while-typing';
import { FieldDefaults } from './field-defaults';
import { NextInputDirective } from './next-input';

export interface NewPassword {
  password: string;
  confirmPassword: string;
}

/** The rules for new passwords: only allowed characters, and the same password twice. */
export const newPasswordRules: SchemaFn<NewPassword> = (fields) => {
  validate(fields.password, ({ value }) =>
    isValidPassword(value())
      ? undefined
      : {
          kind: 'password',
          message: 'Por favor, insira uma senha válida: até 30 letras, números e espaços, sem acentos',
        },
  );
  validate(fields.confirmPassword, ({ value, valueOf }) => {
    const password = valueOf(fields.password);
    const isRight = password ? value() === password : isValidPassword(value());
    return isRight ? undefined : { kind: 'mismatch', message: 'As senhas devem ser iguais' };
  });
};

/** Two fields for a new password and its repetition. The form adds `newPasswordRules` to its rules. */
@Component({
  selector: 'app-new-password',
  imports: [ui, FieldDefaults, FormField, NextInputDirective, TranslatePipe],
  providers: [errorsWhileTyping],
  template: `
    <input
      class="visually-hidden"
      autocomplete="username"
      tabindex="-1"
      aria-hidden="true"
      readonly
      [value]="username()"
    />
    <ion-input
      [formField]="fields().password"
      type="password"
      autocomplete="new-password"
      label="Senha"
      placeholder="Digite a nova senha..."
      [helperText]="'Até 30 letras, números e espaços, sem acentos' | translate"
      [clearInput]="true"
      [clearOnEdit]="false"
    />
    <ion-input
      [formField]="fields().confirmPassword"
      type="password"
      autocomplete="new-password"
      label="Repita sua Senha"
      placeholder="Confirme a nova senha..."
      [clearInput]="true"
      [clearOnEdit]="false"
    />
  `,
  styles: ':host { display: grid; gap: 16px }',
})
export class NewPasswordFields {
  readonly fields = input.required<FieldTree<NewPassword>>();
  /** The user name under which password managers store the password. */
  readonly username = input('');

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Password managers read this attribute when they generate a password.
    const setRule = (field: HTMLInputElement) =>
      field.setAttribute('passwordrules', 'maxlength: 30; allowed: lower, upper, digit;');
    afterNextRender(() => {
      for (const field of host.querySelectorAll('ion-input')) void field.getInputElement().then(setRule);
    });
  }
}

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

/** Both fields must contain the same password, with allowed characters only. */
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

/** Two fields in which the user types a new password twice. The page's form must also apply `newPasswordRules`. */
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
  /** The user name with which password managers save the new password. */
  readonly username = input('');

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Tells password managers which passwords they may generate.
    const setRule = (field: HTMLInputElement) =>
      field.setAttribute('passwordrules', 'maxlength: 30; allowed: lower, upper, digit;');
    afterNextRender(() => {
      for (const field of host.querySelectorAll('ion-input')) void field.getInputElement().then(setRule);
    });
  }
}

import { Component, computed, DestroyRef, inject, input, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { required, validate } from '@angular/forms/signals';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { catchError, EMPTY, filter, map, merge, of, skip, Subject, switchMap, tap, timer } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { getToday } from '../../../records/day';
import type {
  CompanyDepartmentTO,
  CompanyTO,
  DepartmentTO,
  JobTitleTO,
  KeywordTO,
} from '../../../records/records';
import { Account } from '../../../services/account';
import { AppEvents } from '../../../services/app-events';
import { Api, path } from '../../../services/server/api';
import { AuthService } from '../../../services/server/auth';
import { Tenant } from '../../../services/tenant';
import { DateField } from '../../../shared/form/date/date-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { KeywordField } from '../../../shared/form/keyword-field';
import { RichTextField } from '../../../shared/form/text-editor/rich-text-field';
import { ui } from '../../../shared/ui';
import type { CountryTO, FullUserTO } from '../../people/records';
import {
  formatMobileNumber,
  getMobileNumberMask,
  isValidEmail,
  isValidPersonName,
  type ProfileFormValue,
  toProfileFormValue,
  toServerProfile,
} from './profile-form-value';
import { ProfilePhotos } from './profile-photos';

const EMAIL_CHECK_DELAY_MS = 400;

/**
 * The form in which users edit their profile. Changes of photos and interests are saved immediately, all other changes
 * when the user presses "Salvar".
 */
@Component({
  selector: 'page-directory-form',
  imports: [ui, formUi, DateField, KeywordField, ProfilePhotos, RichTextField, TranslatePipe],
  providers: [formDialog],
  templateUrl: './directory-form.html',
})
export class DirectoryFormPage {
  /**
   * The complete profile, including data that the form doesn't display. Saving replaces the whole profile on the
   * server, so missing data would be deleted.
   */
  readonly selectedUser = input.required<FullUserTO>();
  /** All countries. Their names are in the language that the signed-in user has set in the profile. */
  readonly countries = input<CountryTO[] | null>([]);

  private readonly api = inject(Api);
  private readonly auth = inject(AuthService);
  private readonly events = inject(AppEvents);
  private readonly navigation = inject(Navigation);
  protected readonly dialog = inject(FormDialog);
  protected readonly configuration = inject(Tenant).configuration;
  private readonly loggedUser = inject(Account).loggedUser;

  protected readonly languages = [
    { locale: 'pt-BR', name: 'Português' },
    { locale: 'en-US', name: 'English' },
    { locale: 'es-ES', name: 'Español' },
  ];
  protected readonly today = getToday();

  /** True if the profile belongs to the signed-in user. */
  protected readonly myProfile = computed(() => this.loggedUser()?.id === this.selectedUser().id);
  /** Photos and interests are not part of `form`, because each change is saved immediately. */
  protected readonly photos = linkedSignal<Pick<FullUserTO, 'photoS3' | 'photoBackgroundS3'>>(
    this.selectedUser,
  );
  protected readonly keywords = linkedSignal<readonly KeywordTO[]>(() => this.selectedUser().keywords ?? []);
  private readonly emailError = signal<string | undefined>(undefined);

  protected readonly form = this.dialog.createForm({
    value: toProfileFormValue({ id: 0 }),
    rules: (fields) => {
      required(fields.email, { when: () => !!this.selectedUser().email });
      validate(fields.email, ({ value }) =>
        !value() || isValidEmail(value())
          ? undefined
          : { kind: 'email', message: 'Endereço de email invalido' },
      );
      validate(fields.email, () => {
        const message = this.emailError();
        return message ? { kind: 'taken', message } : undefined;
      });
      const isNameAccepted = (text: string) =>
        !this.configuration()?.profileEditable || isValidPersonName(text);
      validate(fields.firstName, ({ value }) =>
        isNameAccepted(value()) ? undefined : { kind: 'name', message: 'Preencha o primeiro nome' },
      );
      validate(fields.lastName, ({ value }) =>
        isNameAccepted(value()) ? undefined : { kind: 'name', message: 'Preencha o último nome' },
      );
    },
    record: {
      id: () => this.selectedUser().id,
      load: (id) => this.api.get<FullUserTO>(path`/directory/full/${id}`),
      read: toProfileFormValue,
    },
    send: (formValue, user = this.selectedUser()) =>
      this.api.put<{ token?: string } | null>(
        '/directory/',
        toServerProfile(user, formValue, this.findCountry(formValue.country)),
      ),
    duplicateCheck: () => 'harmless',
    failureMessage: 'Erro ao atualizar perfil',
  });
  protected readonly formValue = this.form().value;

  /**
   * All countries, with names in the language that the user has selected. Undefined if the user has not changed the
   * language.
   */
  private readonly countriesInSelectedLanguage = signal<CountryTO[] | undefined>(undefined);
  protected readonly selectableCountries = computed(
    () => this.countriesInSelectedLanguage() ?? this.countries() ?? [],
  );
  protected readonly states = computed(() => this.findCountry(this.formValue().country)?.states ?? []);
  protected readonly isCountryOfUserKnown = computed(
    () => !!(this.formValue().country || this.selectedUser().country),
  );
  protected readonly mobileNumberMask = computed(() => getMobileNumberMask(this.formValue().preferredLocale));

  private readonly profileSavingFailed = new Subject<void>();
  private isProfileSaved = false;

  constructor() {
    const whenChanged = <Value>(read: () => Value) =>
      toObservable(computed(read)).pipe(skip(1), takeUntilDestroyed());

    whenChanged(() => this.formValue().preferredLocale)
      .pipe(
        // The language field also changes when the profile loads. The app changes its language only if the user has
        // selected another one.
        filter(() => this.form.preferredLocale().dirty()),
        tap((value) => this.events.publish('changeLocale', { value })),
        tap(() => this.formatMobileNumberField()),
        switchMap((preferredLocale) =>
          this.api.getList<CountryTO>('/system/countries', { preferredLocale }).pipe(catchError(() => EMPTY)),
        ),
      )
      .subscribe((countries) => this.countriesInSelectedLanguage.set(countries));

    whenChanged(() => this.formValue().country).subscribe((code) => {
      if (!this.form.country().dirty() || this.states().includes(this.formValue().state)) return;
      const { countryTO, state = '' } = this.selectedUser();
      const isStoredStateValid = code === countryTO?.code || this.states().includes(state);
      this.form.state().value.set(isStoredStateValid ? state : '');
    });

    merge(
      whenChanged(() => this.formValue().email).pipe(map(() => EMAIL_CHECK_DELAY_MS)),
      // If saving the profile has failed, the check of the email address may have failed, too. So it is repeated.
      this.profileSavingFailed.pipe(map(() => 0)),
    )
      .pipe(
        switchMap((delay) => timer(delay).pipe(switchMap(() => this.checkEmail()))),
        takeUntilDestroyed(),
      )
      .subscribe((errorText) => this.emailError.set(errorText));

    this.restoreAppLanguageOnCancel();
  }

  protected formatMobileNumberField(): void {
    const { mobileNumber, preferredLocale } = this.formValue();
    this.form.mobileNumber().value.set(formatMobileNumber(mobileNumber, preferredLocale));
  }

  protected readonly save = async (): Promise<void> => {
    const saved = await this.dialog.saveWithoutClosing<{ token?: string }>(
      'Verifique os campos obrigatórios',
    );
    if (!saved) return this.profileSavingFailed.next();
    this.isProfileSaved = true;
    const isMine = this.myProfile();
    if (isMine && saved.answer?.token) await this.auth.storeSessionToken(saved.answer.token);
    await this.dialog.close(true);
    if (isMine) this.events.publish('updateLoggedUser');
  };

  /** Selecting another company clears the unit and the department, because they belong to the previous company. */
  protected async openCompanyPicker(): Promise<void> {
    const companyTO: CompanyTO | undefined = await this.navigation.openModal('DirectoryUpdateCompanyPage');
    if (!companyTO || companyTO.id === this.formValue().companyTO?.id) return;
    const hasUnits = !this.configuration()?.community;
    this.changeProfileFormValue({
      companyTO,
      ...(hasUnits && { companyDepartmentTO: null, departmentTO: null }),
    });
  }

  protected async openUnitPicker(): Promise<void> {
    const companyDepartmentTO: CompanyDepartmentTO | undefined = await this.navigation.openModal(
      'DirectoryUpdateCompanyDepartmentPage',
      { companyId: this.formValue().companyTO?.id },
    );
    if (companyDepartmentTO) this.changeProfileFormValue({ companyDepartmentTO, departmentTO: null });
  }

  protected async openDepartmentPicker(): Promise<void> {
    const departmentTO: DepartmentTO | undefined = await this.navigation.openModal(
      'DirectoryUpdateDepartmentPage',
      { companyDepartmentId: this.formValue().companyDepartmentTO?.id },
    );
    if (departmentTO) this.changeProfileFormValue({ departmentTO });
  }

  protected async openJobTitlePicker(): Promise<void> {
    const jobTitleTO: JobTitleTO | undefined = await this.navigation.openModal('DirectoryUpdateJobTitlePage');
    if (jobTitleTO) this.changeProfileFormValue({ jobTitleTO });
  }

  protected readonly editTags = (userKeywords: KeywordTO[]) =>
    this.navigation.openModal('DirectoryUpdateTagsPage', { userKeywords });

  private findCountry(countryCode: string): CountryTO | undefined {
    return this.selectableCountries().find((country) => country.code === countryCode);
  }

  private changeProfileFormValue(changes: Partial<ProfileFormValue>): void {
    this.formValue.update((written) => ({ ...written, ...changes }));
    this.form().markAsDirty();
  }

  /** Emits an error message if the email address is already in use or could not be checked. */
  private checkEmail() {
    const { email } = this.formValue();
    if (!email || email === this.selectedUser().email) return of(undefined);
    return this.api.get<boolean>('/directory/checkEmail', { email }).pipe(
      map((isFree) => (isFree ? undefined : 'O e-mail já está em uso')),
      catchError(() => of('Erro de conexão. Cheque sua rede')),
    );
  }

  /**
   * Selecting a language changes the app's language immediately. If the user closes the form without saving, the app
   * returns to the previous language.
   */
  private restoreAppLanguageOnCancel(): void {
    const value = inject(TranslateService).getCurrentLang() ?? '';
    inject(DestroyRef).onDestroy(() => {
      if (!this.isProfileSaved) this.events.publish('changeLocale', { value });
    });
  }
}

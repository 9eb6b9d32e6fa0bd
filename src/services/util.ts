import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { map, type Observable } from 'rxjs';
import { Api, path } from './api';
import { Overlays } from './overlays';
import { NativeStore } from '../platform/store';
import type { BasicOperation, CompanyTO, JobTitleTO, KeywordTO, TeamTO } from '../shared/records';

export type ToastKind = 'success' | 'danger' | 'info' | 'chat';

const toastClasses: Record<string, string[]> = {
  success: ['toast-success'],
  danger: ['toast-danger'],
  info: ['toast-info'],
  chat: ['toast-info', 'avatar'],
};

/** Messages, the rights check and the small server lists that many screens share. */
@Service()
export class UtilServiceProvider {
  private readonly api = inject(Api);
  private readonly store = inject(NativeStore);
  private readonly overlays = inject(Overlays);
  private readonly texts = inject(TranslateService);

  /** Shows the text as it is given; `translate` it first where it comes from the app. */
  async presentToast(message: string, kind: ToastKind): Promise<void> {
    const toast = await (
      await this.overlays.toasts()
    ).create({
      message,
      position: 'top',
      duration: 5_000,
      cssClass: toastClasses[kind] ?? toastClasses.info,
      buttons: [{ text: 'OK', role: 'cancel' }],
    });
    await toast.present();
  }

  /** Settles when the alert has been closed, in whatever way. */
  async presentSimpleAlert(header: string, message: string, button = 'OK'): Promise<void> {
    const alert = await (await this.overlays.alerts()).create({ header, message, buttons: [button] });
    await alert.present();
    await alert.onDidDismiss();
  }

  /** Whether the user chose the one button that goes ahead. */
  async presentQuestion(header: string, message: string, yes: string, no: string): Promise<boolean> {
    const buttons = [
      { text: no, role: 'cancel' },
      { text: yes, role: 'yes' },
    ];
    const alert = await (await this.overlays.alerts()).create({ header, message, buttons });
    await alert.present();
    return (await alert.onDidDismiss()).role === 'yes';
  }

  /** The phrase in the app's current language. */
  translate(phrase: string): string {
    return this.texts.instant(phrase) as string;
  }

  /** Whether the user may use a manager's functions: only the server's clear "true" grants them. */
  getBasicOperation(code: BasicOperation): Observable<boolean> {
    return this.api
      .getText('/userdata/permission/manager', { basicOperation: code })
      .pipe(map((answer) => answer.trim() === 'true'));
  }

  getStates = () => this.api.get<unknown[]>('/system/states');
  getStatesAbbreviation = () => this.api.get<string[]>('/system/states/abbreviation');
  getListLocaleGroups = () => this.api.get<unknown[]>('/group/list/locale');
  getWikis = (localeIds: number[]) => this.api.post<unknown[]>('/wiki/listByLocales', { localeIds });

  getKeywords = () => this.api.get<KeywordTO[]>('/keyword/list');
  getKeywordsPagination = (start: number, text: string) =>
    this.api.get<{ data: KeywordTO[] }>('/keyword/list/pagination', {
      start,
      length: 20,
      'search[value]': text,
    });
  postKeyword = (name: string) => this.api.post<KeywordTO>('/keyword/', { name });
  putUserKeyword = (id: number) => this.api.send('PUT', path`/directory/keyword/${id}`);
  removeUserKeyword = (id: number) => this.api.send('DELETE', path`/directory/keyword/${id}`);

  getCompanies = () => this.api.get<CompanyTO[]>('/system/company');
  getTeams = () => this.api.get<TeamTO[]>('/team/list');
  getJobTitles = () => this.api.get<JobTitleTO[]>('/system/jobtitle');

  storeCompanies = (companies: CompanyTO[]) => this.keep('companies', companies);
  storeTeams = (teams: TeamTO[]) => this.keep('teams', teams);
  storeJobTitles = (jobTitles: JobTitleTO[]) => this.keep('jobTitles', jobTitles);

  getCachedCompanies = () => this.store.get<CompanyTO[]>('companies');
  getCachedTeams = () => this.store.get<TeamTO[]>('teams');
  getCachedJobTitles = () => this.store.get<JobTitleTO[]>('jobTitles');

  private keep(key: string, list: unknown[]): void {
    void this.store.set(key, list).catch(console.error);
  }
}

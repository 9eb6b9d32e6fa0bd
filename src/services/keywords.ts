import { inject, Service } from '@angular/core';
import type { KeywordTO } from '../records/records';
import { Api, path } from './server/api';

/** Loads the company's keywords, and changes the keywords in the user's profile. */
@Service()
export class Keywords {
  private readonly api = inject(Api);

  getKeywords = () => this.api.getList<KeywordTO>('/keyword/list');
  getKeywordsPagination = (start: number, length: number, text: string) =>
    this.api.get<{ data: KeywordTO[] }>('/keyword/list/pagination', {
      start,
      length,
      'search[value]': text,
    });
  postKeyword = (name: string) => this.api.post<KeywordTO>('/keyword/', { name });
  putUserKeyword = (id: number) => this.api.send('PUT', path`/directory/keyword/${id}`);
  removeUserKeyword = (id: number) => this.api.send('DELETE', path`/directory/keyword/${id}`);
}

import { Component, computed, inject, input } from '@angular/core';
import { required } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { getToday, toDateFieldValue } from '../../../records/day';
import { parseRecordId } from '../../../records/parse-id';
import type { CompanyTO, FileTO, KeywordTO } from '../../../records/records';
import type { FilePickerOptions } from '../../../services/files/file-picker';
import { Api, path } from '../../../services/server/api';
import { FileField, putMainPictureFirst } from '../../../shared/files/file-field';
import { type Audience, AudienceField, requireAtLeastOneGroup } from '../../../shared/form/audience-field';
import { DateField } from '../../../shared/form/date/date-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { KeywordField } from '../../../shared/form/keyword-field';
import { requireEndAfterStart } from '../../../shared/form/rules/require-order';
import { RichTextField } from '../../../shared/form/text-editor/rich-text-field';
import { ui } from '../../../shared/ui';
import { isPublishDateInFuture } from '../is-scheduled';
import { addPublicationValidationRules } from '../publication-rules';
import type { NewsTO } from '../records';

const pictureOptions: FilePickerOptions = { galleryText: 'Abrir Galeria' };

/** The form for news articles. An article of a work group can be created, but not edited. */
@Component({
  selector: 'page-news-form',
  imports: [ui, formUi, AudienceField, DateField, FileField, KeywordField, RichTextField, TranslatePipe],
  providers: [formDialog],
  templateUrl: './news-form.html',
})
export class NewsForm {
  /** The article to edit. Missing, empty or 0 for a new article. */
  readonly id = input<number | string>();
  /** The work group of a new article. Missing or 0 for company news. */
  readonly workGroupId = input<number | string>();

  private readonly api = inject(Api);

  protected readonly groupId = computed(() => parseRecordId(this.workGroupId()) || undefined);
  protected readonly pictureOptions = pictureOptions;
  protected readonly maxPictureCount = computed(() => (this.groupId() ? 1 : Infinity));
  protected readonly form = inject(FormDialog).createForm({
    value: {
      preTitle: '',
      title: '',
      description: '',
      sendPush: true,
      keywordsTO: [] as readonly KeywordTO[],
      sponsorsTO: [] as readonly CompanyTO[],
      audience: null as Audience,
      publishDate: toDateFieldValue(Date.now()),
      expireDate: '',
      listStoragePictures: [] as readonly FileTO[],
    },
    rules: (fields) => {
      addPublicationValidationRules({
        preTitle: fields.preTitle,
        title: fields.title,
        text: fields.description,
      });
      requireAtLeastOneGroup(fields.audience);
      required(fields.publishDate);
      // An article that expires before it is published would never be visible.
      requireEndAfterStart(fields.publishDate, fields.expireDate);
    },
    parentId: () => this.groupId(),
    record: {
      id: () => this.id(),
      load: (id) => this.api.get<NewsTO>(path`/news/${id}`),
      isFinalOnceSaved: () => !!this.groupId(),
      read: (news) => ({
        preTitle: news.preTitle ?? '',
        title: news.title ?? '',
        description: news.description ?? '',
        sendPush: news.sendPush ?? false,
        keywordsTO: news.keywordsTO ?? [],
        sponsorsTO: news.sponsors ?? [],
        audience: news.publicNew ? null : (news.wrapperList ?? []),
        // Articles of work groups have no `publishDate`, only `publishDateString`.
        publishDate: toDateFieldValue(news.publishDate ?? news.publishDateString),
        expireDate: toDateFieldValue(news.expireDate),
        listStoragePictures: putMainPictureFirst(news.listStoragePictures ?? [], news.headlineImageTO),
      }),
    },
    send: ({ title, preTitle, description, listStoragePictures, keywordsTO, audience, ...news }, stored) => {
      const groupId = this.groupId();
      if (groupId) {
        const article = { title, subtitle: preTitle, description, listStoragePictures, keywordsTO };
        return this.api.send('POST', path`/news/workGroup/${groupId}`, article);
      }
      return this.api.send('POST', '/news/', {
        id: stored?.id ?? 0,
        preTitle,
        title,
        description,
        keywordsTO,
        listStoragePictures,
        ...news,
        publicEntity: !audience,
        wrapperList: audience ?? [],
        sponsors: news.sponsorsTO.map(({ id }) => id),
        // `null` deletes an expiry date that the user has removed from the article.
        expireDate: news.expireDate || (stored?.expireDate ? null : undefined),
      });
    },
    duplicateCheck: ({ publishDate }) => {
      const groupId = this.groupId();
      const list = groupId ? path`/news/list/group/${groupId}` : '/news/list';
      return isPublishDateInFuture(publishDate)
        ? 'unknown'
        : this.api.getList(list, { first: 0, pageSize: 10 });
    },
    failureMessage: 'Erro ao criar/atualizar Notícia',
  });

  protected readonly today = getToday();
  /** The earliest day that the user can select: today, or the publication day if the article is already published. */
  protected readonly earliestSelectablePublishDay = computed(
    () => [this.today, this.form.publishDate().value().slice(0, 10)].filter(Boolean).sort()[0],
  );
  protected readonly latestSelectableDay = `${Number(this.today.slice(0, 4)) + 5}-12-31`;
}

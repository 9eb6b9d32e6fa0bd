import { Component, computed, inject, input, type OnInit, signal } from '@angular/core';
import { form, required } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { notifications, notificationsOff } from 'ionicons/icons';
import { map } from 'rxjs';
import { Api, path } from '../../../services/api';
import type { FileChoice } from '../../../services/file-picker';
import { DateField } from '../../../shared/date-field';
import { momentOf, today } from '../../../shared/day';
import { FileField, withHeadline } from '../../../shared/file-field/file-field';
import { AudienceField, audienceRule } from '../../../shared/form/audience-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { KeywordField } from '../../../shared/form/keyword-field';
import { publicationRules } from '../../../shared/form/publication-rules';
import { RichTextField } from '../../../shared/form/rich-text-field';
import { ToggleField } from '../../../shared/form/toggle-field';
import type { CompanyTO, FileTO, KeywordTO, TargetAudienceTO } from '../../../shared/records';
import { ui } from '../../../shared/ui';
import { wholeId } from '../../../shared/whole-id';
import { isSent } from '../is-sent';
import type { NewsTO } from '../records';

addIcons({ notifications, notificationsOff });

const pictures: FileChoice = { galleryText: 'Abrir Galeria' };

/** Writes an article of the company's news or of a work group's, or changes one of the company's. */
@Component({
  selector: 'page-news-form',
  imports: [
    ui,
    formUi,
    AudienceField,
    DateField,
    FileField,
    KeywordField,
    RichTextField,
    ToggleField,
    TranslatePipe,
  ],
  providers: [formDialog],
  templateUrl: './news-form.html',
})
export class NewsForm implements OnInit {
  /** The article to change; missing, empty and 0 mean a new one. */
  readonly id = input<number | string>();
  /** The group that the new article is for; missing and 0 mean the whole company. */
  readonly workGroupId = input<number | string>();

  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);

  protected readonly groupId = computed(() => wholeId(this.workGroupId()) || undefined);
  protected readonly pictures = pictures;
  protected readonly mostPictures = computed(() => (this.groupId() ? 1 : Infinity));
  private readonly news = signal({
    preTitle: '',
    title: '',
    description: '',
    sendPush: true,
    publicEntity: true,
    keywordsTO: [] as readonly KeywordTO[],
    sponsorsTO: [] as readonly CompanyTO[],
    wrapperList: [] as readonly TargetAudienceTO[],
    publishDate: momentOf(Date.now()),
    expireDate: '',
    listStoragePictures: [] as readonly FileTO[],
  });
  protected readonly form = form(this.news, (fields) => {
    publicationRules({ preTitle: fields.preTitle, title: fields.title, text: fields.description });
    audienceRule(fields.wrapperList, fields.publicEntity);
    required(fields.publishDate);
  });

  protected readonly today = today();
  /** An article that is out already keeps its day unless another one is chosen. */
  protected readonly firstDay = computed(() => [this.today, this.news().publishDate.slice(0, 10)].sort()[0]);
  protected readonly lastDay = `${Number(this.today.slice(0, 4)) + 5}-12-31`;

  constructor() {
    this.dialog.keep(this.news, () => `news ${this.groupId() ?? ''} ${this.id() ?? ''}`);
  }

  ngOnInit(): void {
    void this.load();
  }

  protected async save(): Promise<void> {
    if (!this.dialog.check(this.form)) return;
    const groupId = this.groupId();
    const request = groupId
      ? this.api.send('POST', path`/news/workGroup/${groupId}`, this.forGroup())
      : this.api.send('POST', '/news/', this.forCompany());
    const list = groupId ? path`/news/list/group/${groupId}` : '/news/list';
    const isThere = () =>
      this.api
        .get<NewsTO[]>(list, { first: 0, pageSize: 10 })
        .pipe(
          map((news) =>
            news.some(({ title, publishDateString: date }) => isSent({ title, date }, this.news())),
          ),
        );
    await this.dialog.send(request, 'Erro ao criar/atualizar Notícia', this.id() ? {} : { isThere });
  }

  private async load(): Promise<void> {
    const id = this.id();
    if (!id) return;
    const news = await this.dialog.load(this.api.get<NewsTO>(path`/news/${id}`), [
      'preTitle',
      'title',
      'description',
    ]);
    if (!news) return;
    this.news.set({
      preTitle: news.preTitle ?? '',
      title: news.title ?? '',
      description: news.description ?? '',
      sendPush: news.sendPush ?? false,
      publicEntity: news.publicNew ?? false,
      keywordsTO: news.keywordsTO ?? [],
      sponsorsTO: news.sponsors ?? [],
      wrapperList: news.wrapperList ?? [],
      publishDate: momentOf(news.publishDate),
      expireDate: momentOf(news.expireDate),
      listStoragePictures: withHeadline(news.listStoragePictures ?? [], news.headlineImageTO),
    });
  }

  private forCompany() {
    const { preTitle, title, description, sendPush, publicEntity, keywordsTO, sponsorsTO, ...rest } =
      this.news();
    return {
      id: wholeId(this.id()) ?? 0,
      preTitle,
      title,
      description,
      sendPush,
      publicEntity,
      keywordsTO,
      sponsors: sponsorsTO.map(({ id }) => id),
      sponsorsTO,
      ...rest,
      // Only who has taken a date away says that there is none.
      expireDate: rest.expireDate || (this.form.expireDate().dirty() ? null : undefined),
    };
  }

  private forGroup() {
    const { title, preTitle: subtitle, description, listStoragePictures, keywordsTO } = this.news();
    return { title, subtitle, description, listStoragePictures, keywordsTO };
  }
}

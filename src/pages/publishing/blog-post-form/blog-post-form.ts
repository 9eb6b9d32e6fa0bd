import { Component, inject, input, type OnInit, signal } from '@angular/core';
import { form, min, required, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { map } from 'rxjs';
import { Api, path } from '../../../services/api';
import { pictureAddress } from '../../../services/file-opener';
import type { FileChoice } from '../../../services/file-picker';
import { DateField } from '../../../shared/date-field';
import { momentOf } from '../../../shared/day';
import { FileField } from '../../../shared/file-field/file-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { KeywordField } from '../../../shared/form/keyword-field';
import { publicationRules } from '../../../shared/form/publication-rules';
import { RichTextField } from '../../../shared/form/rich-text-field';
import { ToggleField } from '../../../shared/form/toggle-field';
import type { FileTO, KeywordTO } from '../../../shared/records';
import { ui } from '../../../shared/ui';
import { wholeId } from '../../../shared/whole-id';
import { isSent } from '../is-sent';
import type { BlogPostTO } from '../records';

const attachments: FileChoice = { videos: 'as they are' };

/** Writes a post in a blog, or changes one. */
@Component({
  selector: 'page-blog-post-form',
  imports: [ui, formUi, DateField, FileField, KeywordField, RichTextField, ToggleField, TranslatePipe],
  providers: [formDialog],
  templateUrl: './blog-post-form.html',
})
export class BlogPostForm implements OnInit {
  /** The blog that a new post is for. */
  readonly blogId = input<number | string>();
  /** The post to change; missing and 0 mean a new one. */
  readonly id = input<number | string>();

  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);

  protected readonly attachmentChoice = attachments;
  private readonly post = signal({
    id: 0,
    preTitle: '',
    title: '',
    content: '',
    keywords: [] as readonly KeywordTO[],
    commentStatus: true,
    publishDate: momentOf(Date.now()),
    blogId: 0,
    /** One at most. */
    image: [] as readonly FileTO[],
    attachments: [] as readonly FileTO[],
  });
  protected readonly form = form(this.post, (fields) => {
    publicationRules({ preTitle: fields.preTitle, title: fields.title, text: fields.content });
    required(fields.publishDate);
    min(fields.blogId, 1);
    required(fields.image);
    validate(fields.image, ({ value }) => (value().length ? undefined : { kind: 'required' }));
  });

  constructor() {
    this.dialog.keep(this.post, () => `blog ${this.blogId() ?? ''} ${this.id() ?? ''}`);
  }

  ngOnInit(): void {
    void this.load();
  }

  protected async save(): Promise<void> {
    if (!this.dialog.check(this.form)) return;
    const { image, attachments, ...post } = this.post();
    const body = { ...post, thumbName: image[0], attachments };
    const isThere = () =>
      this.api
        .get<BlogPostTO[]>(path`/blog/${post.blogId}/list`, { first: 0, pageSize: 10 })
        .pipe(map((posts) => posts.some(({ title, publishDate: date }) => isSent({ title, date }, post))));
    await this.dialog.send(
      this.api.send('POST', '/blog/post/', body),
      'Erro ao criar postagem',
      post.id ? {} : { isThere },
    );
  }

  private async load(): Promise<void> {
    const id = this.id();
    const blogId = wholeId(this.blogId()) ?? 0;
    if (Number(id ?? 0) === 0) return this.post.update((post) => ({ ...post, blogId }));
    const post = await this.dialog.load(this.api.get<BlogPostTO>(path`/blog/post/${id!}`), [
      'preTitle',
      'title',
      'content',
    ]);
    if (!post) return;
    this.post.set({
      id: post.id,
      preTitle: post.preTitle ?? '',
      title: post.title ?? '',
      content: post.content ?? '',
      keywords: post.keywords ?? [],
      commentStatus: post.commentStatus ?? false,
      publishDate: momentOf(post.publishDate),
      blogId: post.blog?.id ?? blogId,
      image: mainImage(post),
      attachments: post.attachments ?? [],
    });
  }
}

/** The stored image goes back as it came, unless only the post knows where it lies. */
function mainImage({ oldThumbName: image, imageUrl }: BlogPostTO): FileTO[] {
  if (!image) return [];
  return [pictureAddress(image) ? image : { ...image, path: imageUrl }];
}

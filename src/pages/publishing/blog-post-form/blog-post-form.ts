import { Component, inject, input } from '@angular/core';
import { required, validate } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { findPictureAddress } from '../../../navigation/file-opener';
import { toDateFieldValue } from '../../../records/day';
import { parseRecordId } from '../../../records/parse-id';
import type { FileTO, KeywordTO } from '../../../records/records';
import type { FilePickerOptions } from '../../../services/files/file-picker';
import { Api, path } from '../../../services/server/api';
import { FileField } from '../../../shared/files/file-field';
import { DateField } from '../../../shared/form/date/date-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { KeywordField } from '../../../shared/form/keyword-field';
import { RichTextField } from '../../../shared/form/text-editor/rich-text-field';
import { ToggleField } from '../../../shared/form/toggle-field';
import { ui } from '../../../shared/ui';
import { isPublishDateInFuture } from '../is-scheduled';
import { addPublicationValidationRules } from '../publication-rules';
import type { BlogPostTO } from '../records';

const attachmentOptions: FilePickerOptions = { videos: 'as they are' };

/** The form in which users create or edit a blog post. */
@Component({
  selector: 'page-blog-post-form',
  imports: [ui, formUi, DateField, FileField, KeywordField, RichTextField, ToggleField, TranslatePipe],
  providers: [formDialog],
  templateUrl: './blog-post-form.html',
})
export class BlogPostForm {
  /** The blog in which a new post is published. */
  readonly blogId = input<number | string>();
  /** The post to edit. Missing or 0 for a new post. */
  readonly id = input<number | string>();

  private readonly api = inject(Api);

  protected readonly attachmentOptions = attachmentOptions;
  protected readonly form = inject(FormDialog).createForm({
    value: {
      preTitle: '',
      title: '',
      content: '',
      keywords: [] as readonly KeywordTO[],
      commentStatus: true,
      publishDate: toDateFieldValue(Date.now()),
      /** The main image. A list with at most one file, because `app-file-field` needs a list. */
      image: [] as readonly FileTO[],
      attachments: [] as readonly FileTO[],
    },
    rules: (fields) => {
      addPublicationValidationRules({ preTitle: fields.preTitle, title: fields.title, text: fields.content });
      required(fields.publishDate);
      required(fields.image);
      validate(fields.image, ({ value }) => (value().length ? undefined : { kind: 'required' }));
      validate(fields, () =>
        parseRecordId(this.blogId()) || parseRecordId(this.id()) ? undefined : { kind: 'blog' },
      );
    },
    parentId: () => this.blogId(),
    record: {
      id: () => this.id(),
      load: (id) => this.api.get<BlogPostTO>(path`/blog/post/${id}`),
      read: (post) => ({
        preTitle: post.preTitle ?? '',
        title: post.title ?? '',
        content: post.content ?? '',
        keywords: post.keywords ?? [],
        commentStatus: post.commentStatus ?? false,
        publishDate: toDateFieldValue(post.publishDate),
        image: toImageFieldValue(post),
        attachments: post.attachments ?? [],
      }),
    },
    send: ({ image, ...post }, stored) =>
      this.api.send('POST', '/blog/post/', {
        id: stored?.id ?? 0,
        ...post,
        blogId: stored?.blog?.id ?? parseRecordId(this.blogId()),
        thumbName: image[0],
      }),
    duplicateCheck: ({ publishDate }) =>
      isPublishDateInFuture(publishDate)
        ? 'unknown'
        : this.api.getList(path`/blog/${this.blogId() ?? 0}/list`, { first: 0, pageSize: 10 }),
    failureMessage: 'Erro ao criar postagem',
  });
}

/** Returns the post's main image as a list for the form. If the image has no address of its own, `imageUrl` is used. */
function toImageFieldValue({ oldThumbName: image, imageUrl }: BlogPostTO): FileTO[] {
  if (!image) return [];
  return [findPictureAddress(image) ? image : { ...image, path: imageUrl }];
}

import {
  Component,
  DestroyRef,
  effect,
  type ElementRef,
  inject,
  input,
  model,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { link, list } from 'ionicons/icons';
import type { Node } from 'prosemirror-model';
import { type Command, EditorState } from 'prosemirror-state';
import { EditorView } from 'prosemirror-view';
import { completeTypedWebAddress } from '../../../platform/browser';
import { getFileKind } from '../../../records/file-kind';
import { drawScaledPicture } from '../../../services/files/canvas-file';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { convertPlainTextToHtml } from '../../text/safe-html';
import { ui } from '../../ui';
import { FormFieldControl } from '../field-control';
import { editorPlugins, limitUndoToOneWord, toolbarFormats } from './editing-commands';
import { convertEditorDocumentToHtml, parseHtmlForEditor, schema } from './editor-document';
import { addLink, hasLink, removeLink } from './links';

addIcons({ link, list });

/**
 * Texts from this length on are validated when the user stops typing. Validating a long text after each key press would
 * be slow.
 */
const MIN_LENGTH_FOR_DELAYED_VALIDATION = 10_000;
const VALIDATION_DELAY_AFTER_TYPING_MS = 400;

/**
 * The distance that scrolling keeps between the cursor and the edge of the page. The toolbar covers the top. On a phone
 * that is held sideways, there is little room above the keyboard. Larger distances would make the text jump up and down.
 */
const cursorScrollMargin = {
  get top() {
    return Math.min(84, innerHeight / 3);
  },
  get bottom() {
    return Math.min(64, innerHeight / 6);
  },
  left: 0,
  right: 0,
};

/**
 * Pasted pictures are scaled down to the widest size that articles display. They are sent as part of the text, and
 * servers limit its length.
 */
const MAX_PASTED_PICTURE_WIDTH_PX = 1280;

async function toEmbeddedPictureHtml(file: File): Promise<string> {
  const picture = await createImageBitmap(file);
  const canvas = drawScaledPicture(
    picture,
    Math.min(1, MAX_PASTED_PICTURE_WIDTH_PX / picture.width),
    'white',
  );
  return `<img src="${canvas.toDataURL('image/jpeg', 0.8)}" alt="">`;
}

/** Converts a typed web address, e-mail address or phone number to a link. Returns undefined for any other text. */
function toLinkAddress(typed: string): string | undefined {
  const address = /^[^\s:/]+@[^\s:/]+$/.test(typed) ? `mailto:${typed}` : typed;
  return /^(mailto|tel):./i.test(address) ? address : completeTypedWebAddress(address);
}

/**
 * A form field for rich text. Its value is HTML. Markup from other editors is kept wherever the user changes nothing.
 */
@Component({
  selector: 'app-rich-text-field',
  imports: [ui, TranslatePipe],
  template: `
    <fieldset [class.wrong]="isWrong()" [inert]="disabled()">
      <legend>
        {{ label() | translate }}
        @if (required()) {
          <span aria-hidden="true">*</span>
        }
      </legend>
      <div
        #text
        class="text"
        [attr.data-hint]="value() ? null : (placeholder() | translate)"
        [attr.aria-placeholder]="placeholder() | translate"
        role="textbox"
        tabindex="0"
        aria-multiline="true"
        [attr.aria-label]="label() | translate"
        [attr.aria-invalid]="isWrong()"
        [attr.aria-required]="required()"
        (blur)="updateValueFromEditor()"
      ></div>
      <!-- CSS displays the toolbar above the text. It comes last here so that the Tab key reaches the text first. -->
      <div role="toolbar" [attr.aria-label]="'Formatação' | translate" (mousedown)="$event.preventDefault()">
        @for (format of formats; track format.name) {
          <button
            type="button"
            [class]="format.look"
            [attr.data-sign]="format.sign || (format.name | translate).charAt(0)"
            [attr.aria-label]="format.name | translate"
            [attr.aria-pressed]="format.isOn(editorState())"
            (click)="runEditorCommand(format.change)"
          ></button>
        }
        <button
          type="button"
          [attr.aria-label]="'Link' | translate"
          [attr.aria-pressed]="hasLink.isOn(editorState())"
          (click)="addOrRemoveLink()"
        >
          <ion-icon name="link" aria-hidden="true" />
        </button>
      </div>
    </fieldset>
    @if (displayedErrorText(); as text) {
      <p role="alert">{{ text }}</p>
    }
  `,
  styleUrl: './rich-text-field.scss',
})
export class RichTextField extends FormFieldControl implements FormValueControl<string> {
  readonly value = model('');
  readonly label = input.required<string>();
  readonly placeholder = input('Digite...');

  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly textElement = viewChild.required<ElementRef<HTMLElement>>('text');
  protected readonly editorState = signal(EditorState.create({ schema }));
  private editor?: EditorView;
  /**
   * The HTML that the field has last passed to the form. When the form passes the same HTML back, the editor is not
   * reset.
   */
  private lastEmittedValue?: string;
  /**
   * The HTML that was last loaded into the editor, with its parsed document. If the user undoes all changes, the form
   * gets exactly this HTML back.
   */
  private lastLoadedText?: { value: string; doc: Node };
  private updateTimer?: ReturnType<typeof setTimeout>;

  protected readonly formats = toolbarFormats;
  protected readonly hasLink = hasLink;

  constructor() {
    super();
    effect(() => {
      const [value, editorElement] = [this.value(), this.textElement().nativeElement];
      untracked(() => this.loadHtmlIntoEditor(value, editorElement));
    });
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.updateTimer);
      this.editor?.destroy();
    });
  }

  focus(): void {
    this.editor?.focus();
  }

  protected runEditorCommand(change: Command): void {
    const { editor } = this;
    if (!editor) return;
    change(editor.state, (transaction) => editor.dispatch(transaction), editor);
    editor.focus();
  }

  protected async addOrRemoveLink(): Promise<void> {
    if (hasLink.isOn(this.editorState())) return this.runEditorCommand(removeLink);
    const typed = await this.messages.presentPrompt({
      header: 'Inserir Link',
      placeholder: 'https://',
      confirmText: 'Adicionar',
    });
    if (typed === undefined) return;
    const address = toLinkAddress(typed.trim());
    if (!address) return this.messages.presentToast('Este endereço não é válido', 'danger');
    this.runEditorCommand(addLink(address));
  }

  private loadHtmlIntoEditor(html: string, editorElement: HTMLElement): void {
    if (html === this.lastEmittedValue) return;
    this.lastEmittedValue = html;
    const doc = parseHtmlForEditor(convertPlainTextToHtml(html));
    this.lastLoadedText = { value: html, doc };
    const state = EditorState.create({ doc, plugins: editorPlugins });
    this.editorState.set(state);
    this.editor ??= this.createEditor(editorElement, state);
    this.editor.updateState(state);
  }

  private createEditor(mount: HTMLElement, state: EditorState): EditorView {
    const editor = new EditorView(
      { mount },
      {
        state,
        scrollThreshold: cursorScrollMargin,
        scrollMargin: cursorScrollMargin,
        handlePaste: (_, { clipboardData }, { content, size }) => {
          const pictures = [...(clipboardData?.files ?? [])].filter((file) => getFileKind(file) === 'image');
          // A picture copied from a web page is pasted as a file, because its address may expire. Word processors add a
          // picture of the copied text, which is ignored.
          if (!pictures.length || content.textBetween(0, size)) return false;
          void this.busy
            .run(Promise.all(pictures.map(toEmbeddedPictureHtml)), 'Não foi possível ler a imagem')
            .then((answer) => answer.ok && editor.pasteHTML(answer.value.join('')));
          return true;
        },
        dispatchTransaction: (change) => {
          const state = editor.state.apply(limitUndoToOneWord(change));
          editor.updateState(state);
          this.editorState.set(state);
          if (!change.docChanged) return;
          clearTimeout(this.updateTimer);
          if (this.value().length < MIN_LENGTH_FOR_DELAYED_VALIDATION) this.updateValueFromEditor();
          else
            this.updateTimer = setTimeout(
              () => this.updateValueFromEditor(),
              VALIDATION_DELAY_AFTER_TYPING_MS,
            );
        },
      },
    );
    return editor;
  }

  protected updateValueFromEditor(): void {
    clearTimeout(this.updateTimer);
    const doc = this.editor?.state.doc;
    if (!doc) return;
    this.lastEmittedValue = this.lastLoadedText?.doc.eq(doc)
      ? this.lastLoadedText.value
      : convertEditorDocumentToHtml(doc);
    this.value.set(this.lastEmittedValue);
  }
}

import { Component, computed, input } from '@angular/core';

const drawings: string[] = [];

/** One rule for all that show the same drawing: in an element's own style, the browser would read it each time anew. */
function classOf(icon: string): string {
  let index = drawings.indexOf(icon);
  if (index < 0) {
    index = drawings.push(icon) - 1;
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(`.glyph-${index} { mask-image: url("${icon.replaceAll('"', "'")}") }`);
    document.adoptedStyleSheets.push(sheet);
  }
  return `glyph-${index}`;
}

/**
 * An icon for the rows of long lists, where icon elements would take a third of the time that scrolling costs.
 * Takes the drawing itself, as 'ionicons/icons' has it; outlined ones would come out filled.
 */
@Component({
  selector: 'app-glyph',
  template: '',
  styles: `
    :host {
      display: inline-block;
      width: 1em;
      height: 1em;
      background: currentcolor;
      mask: center / contain no-repeat;
    }
    @media (forced-colors: active) {
      :host {
        forced-color-adjust: none;
        background: CanvasText;
      }
    }
  `,
  host: { '[class]': 'drawing()', 'aria-hidden': 'true' },
})
export class Glyph {
  readonly icon = input.required<string>();
  protected readonly drawing = computed(() => classOf(this.icon()));
}

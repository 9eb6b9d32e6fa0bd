import { Component, computed, input } from '@angular/core';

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
  host: { '[style.mask-image]': 'image()', 'aria-hidden': 'true' },
})
export class Glyph {
  readonly icon = input.required<string>();
  protected readonly image = computed(() => `url("${this.icon().replaceAll('"', "'")}")`);
}

import { Component, computed, input } from '@angular/core';

const registeredIcons: string[] = [];

/** Returns a CSS class that displays the icon. One shared class is faster than a style on each element. */
function getIconCssClass(svgIcon: string): string {
  let index = registeredIcons.indexOf(svgIcon);
  if (index < 0) {
    index = registeredIcons.push(svgIcon) - 1;
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(`.glyph-${index} { mask-image: url("${svgIcon.replaceAll('"', "'")}") }`);
    document.adoptedStyleSheets.push(sheet);
  }
  return `glyph-${index}`;
}

/**
 * An icon for the rows of long lists, where `ion-icon` would make scrolling much slower. `icon` is an SVG from
 * "ionicons/icons". Outline icons are not supported: they would be displayed filled.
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
  host: { '[class]': 'iconClass()', 'aria-hidden': 'true' },
})
export class Glyph {
  readonly icon = input.required<string>();
  protected readonly iconClass = computed(() => getIconCssClass(this.icon()));
}

import { type Animation, createAnimation, type TransitionOptions } from '@ionic/core/components';

/** Slides a new page in from the right. On Back, the page slides out to the right again, as in other iOS apps. */
export function createPageSlideTransition(_: HTMLElement, options: TransitionOptions): Animation {
  const { enteringEl, leavingEl, direction } = options;
  const isBack = direction === 'back';
  const [upperPage, lowerPage] = isBack ? [leavingEl, enteringEl] : [enteringEl, leavingEl];
  const toKeyframes = (from: string, to: string): [string, string] => (isBack ? [to, from] : [from, to]);
  const animation = createAnimation()
    .duration(options.duration || 360)
    .easing('cubic-bezier(0.32, 0.72, 0, 1)')
    .addElement(enteringEl)
    .fill('both')
    .beforeRemoveClass('ion-page-invisible');
  if (upperPage)
    animation.addAnimation(
      createAnimation()
        .addElement(upperPage)
        .fromTo('transform', ...toKeyframes('translateX(100%)', 'translateX(0)'))
        .afterClearStyles(['transform']),
    );
  if (lowerPage)
    animation.addAnimation(
      createAnimation()
        .addElement(lowerPage)
        .fromTo('transform', ...toKeyframes('translateX(0)', 'translateX(-30%)'))
        .fromTo('filter', ...toKeyframes('brightness(1)', 'brightness(0.9)'))
        .afterClearStyles(['transform', 'filter']),
    );
  return animation;
}

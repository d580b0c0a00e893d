/*
 * Marks a control as waiting once the delay from the theme has passed, and takes the mark away on
 * request.
 */
import { toMilliseconds } from '../../kernel/animation/times.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';

const delayVariable = '--kx-private-core-global-loading-indicator-delay-duration';

/** Says that a control waits for something, unless that comes at once. Returns a function that ends it. */
export function showLoading(root: HTMLElement, focusElement: HTMLElement): () => void {
  const [delay = ''] = ThemeUtils.getCachedCSSVarValues([delayVariable]);
  let takeAway = () => {};
  const timer = setTimeout(() => {
    // Read when the timer fires, so the label put back is the one that stood just before. Null
    // means there was none.
    const name = focusElement.getAttribute('aria-label');
    root.classList.add('kx-loading');
    focusElement.setAttribute('aria-label', Translations.getTranslatedString('kx-kxEditableValue.loading'));
    takeAway = () => {
      root.classList.remove('kx-loading');
      if (name === null) focusElement.removeAttribute('aria-label');
      else focusElement.setAttribute('aria-label', name);
    };
  }, toMilliseconds(delay));
  return () => {
    clearTimeout(timer);
    // Does nothing if the timer never fired. It is emptied afterwards, so a second call can't
    // overwrite a newer label.
    takeAway();
    takeAway = () => {};
  };
}

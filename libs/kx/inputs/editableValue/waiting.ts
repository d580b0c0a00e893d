import { toMilliseconds } from '../../kernel/animation/times.ts';
import { Context } from '../../kernel/busy/context.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import type { FieldControl } from './assistedControl.ts';

type WaitingControl = Pick<FieldControl, '_getRootElement' | 'GetFocusElement'>;

const delayVariable = '--kx-private-core-global-loading-indicator-delay-duration';

/** Shows that a control is loading, unless it finishes quickly. Call the returned function when it has finished. */
export function showLoading(control: WaitingControl): () => void {
  const root = control._getRootElement();
  const focusElement = control.GetFocusElement();
  const [delay = ''] = ThemeUtils.getCachedCSSVarValues([delayVariable]);
  let hideLoading = () => {};
  const timer = setTimeout(() => {
    const name = focusElement.getAttribute('aria-label');
    root.classList.add('kx-loading');
    focusElement.setAttribute('aria-label', Translations.getTranslatedString('kx-kxEditableValue.loading'));
    hideLoading = () => {
      root.classList.remove('kx-loading');
      if (name === null) focusElement.removeAttribute('aria-label');
      else focusElement.setAttribute('aria-label', name);
    };
  }, toMilliseconds(delay));
  return () => {
    clearTimeout(timer);
    hideLoading();
    hideLoading = () => {};
  };
}

/** Marks the page as busy until the returned function is called. `describe` gets the id of the control. */
export function addBusyState(root: HTMLElement, describe: (id: string) => string): () => void {
  return Context.getContext(root)
    .getBusyContext()
    .addBusyState({ description: () => describe(root.id) });
}

/** Moves the focus to the element that replaced the focused one. */
export function restoreFocus(control: WaitingControl): void {
  const root = control._getRootElement();
  const describe = (id: string) => `Waiting for focus on the component ${id && `id="${id}" `}to be restored.`;
  const release = addBusyState(root, describe);
  setTimeout(() => {
    const { activeElement } = document;
    // Something else, such as a dialog, may have taken the focus in the meantime.
    if (root.contains(activeElement) || activeElement === document.body) control.GetFocusElement().focus();
    release();
  });
}

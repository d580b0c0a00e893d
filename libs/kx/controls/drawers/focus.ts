import { FocusUtils } from '../../kernel/focus.ts';

/** The focus goes into an open drawer: where the page wants it, to the first thing that can have it, or to the drawer. */
export function focusDrawer(drawer: HTMLElement): void {
  const wanted = drawer.querySelector<HTMLElement>('[autofocus]');
  (wanted ?? FocusUtils.getFirstTabStop(drawer) ?? drawer).focus({ preventScroll: true });
}

/** Remembers what has the focus now. Returns what gives it back, or to what is around that, which may be gone by then. */
export function rememberFocus(): () => void {
  const chain: HTMLElement[] = [];
  for (let { activeElement: each } = document; each && each !== document.body; each = each.parentElement) {
    if (each instanceof HTMLElement) chain.push(each);
  }
  return () => {
    const target = chain.find((element) => element.isConnected && FocusUtils.isFocusable(element));
    target?.focus({ preventScroll: true });
  };
}

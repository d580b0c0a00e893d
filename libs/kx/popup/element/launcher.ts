import { FocusUtils } from '../../kernel/focus.ts';

export type Launcher = HTMLElement | SVGElement;

/** The element that opens a popup, a selector for it, or several candidates. */
export type LauncherRequest = string | Element | Iterable<Element> | null | undefined;

const isLauncher = (element: Element | null): element is Launcher =>
  element instanceof HTMLElement || element instanceof SVGElement;

function candidatesOf(request: LauncherRequest): readonly Launcher[] {
  if (request instanceof Element) return [request].filter(isLauncher);
  return [...(typeof request === 'string' ? document.querySelectorAll(request) : (request ?? []))].filter(isLauncher);
}

/** Returns the element beside which a popup opens. Defaults to the focused element. Undefined if there is none. */
export function findLauncher(popup: Element, request: LauncherRequest): Launcher | undefined {
  const candidates = candidatesOf(request);
  const launcher = candidates.find((candidate) => !popup.contains(candidate)) ?? candidates[0];
  const { activeElement, body } = document;
  return launcher ?? (isLauncher(activeElement) && activeElement !== body ? activeElement : undefined);
}

/**
 * Finds the element that gets the focus when a popup closes: its launcher, or an ancestor if the launcher was removed.
 */
export class FocusOrigin {
  /** The launcher and its ancestors. */
  readonly #candidates: readonly Launcher[];

  constructor(launcher: Launcher | undefined) {
    const candidates: Launcher[] = [];
    for (let ancestor: Element | null | undefined = launcher; ancestor; ancestor = ancestor.parentElement) {
      if (ancestor instanceof HTMLElement || ancestor instanceof SVGElement) candidates.push(ancestor);
    }
    this.#candidates = candidates;
  }

  get focusTarget(): Launcher | undefined {
    const [launcher] = this.#candidates;
    if (launcher?.isConnected)
      return FocusUtils.isFocusable(launcher) ? launcher : FocusUtils.getFirstFocusable(launcher);
    // The launcher was removed, for example with its list row. The list then gets the focus, since it knows the current
    // row.
    return this.#candidates.find((candidate) => candidate.isConnected && FocusUtils.isFocusable(candidate));
  }
}

import { focusRegion } from '../../kernel/dom/focusRegion.ts';
import { getLastUsedElement, recentTouchEnd } from '../../kernel/dom/recentInput.ts';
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

interface Candidate {
  readonly element: Launcher;
  /** The elements beside it. One of them can get the focus if the candidate is removed. */
  readonly neighbors: readonly (Element | null)[];
}

/**
 * Finds the element that gets the focus when a popup closes: its launcher, or the nearest element if the launcher was
 * removed.
 */
export class FocusOrigin {
  /** The launcher and its ancestors. Without a launcher, these are the last used element and its ancestors. */
  readonly #candidates: readonly Candidate[];

  constructor(private readonly launcher: Launcher | undefined) {
    const candidates: Candidate[] = [];
    const start = launcher ?? getLastUsedElement() ?? document.body;
    for (let ancestor: Element | null = start; ancestor; ancestor = ancestor.parentElement) {
      const neighbors = [ancestor.nextElementSibling, ancestor.previousElementSibling];
      if (isLauncher(ancestor)) candidates.push({ element: ancestor, neighbors });
    }
    this.#candidates = candidates;
  }

  /** Undefined if nothing had the focus when the popup opened. */
  get focusTarget(): Launcher | undefined {
    const { launcher } = this;
    if (!launcher) return undefined;
    if (launcher.isConnected)
      return FocusUtils.isFocusable(launcher) ? launcher : FocusUtils.getFirstFocusable(launcher);
    // The launcher was removed, for example with its row. A list then gets the focus, since it knows the current row.
    // Without a list, the next row gets it.
    const removed = this.#candidates.findLast(({ element }) => !element.isConnected);
    const ancestors = this.#candidates
      .map(({ element }) => element)
      .filter((element) => element.isConnected && FocusUtils.isFocusable(element));
    return (
      ancestors.find(({ tabIndex }) => tabIndex >= 0) ??
      removed?.neighbors.map((neighbor) => neighbor && findFocusable(neighbor)).find((element) => element) ??
      ancestors[0]
    );
  }

  /** If there is nothing to focus, only lets the Tab key continue from the same place as before. */
  restoreFocus(): void {
    const { focusTarget } = this;
    if (focusTarget) {
      focusTarget.focus({ preventScroll: true });
      return;
    }
    const candidates = this.#candidates.map(({ element }) => element);
    const place = candidates.find((element) => element.checkVisibility() && !element.matches(':disabled'));
    // Touch users don't need this, and it could open the keyboard of a phone.
    if (!(place instanceof HTMLElement) || recentTouchEnd()) return;
    focusRegion(place);
    place.blur();
  }
}

function findFocusable(element: Element): Launcher | undefined {
  if (!element.isConnected || !isLauncher(element)) return undefined;
  return FocusUtils.isFocusable(element) ? element : FocusUtils.getFirstFocusable(element);
}

import { FocusUtils } from '../../kernel/focus.ts';

export type Launcher = HTMLElement | SVGElement;

/** Who opens a popup: an element, a selector that finds it, or several elements of which one counts. */
export type LauncherRequest = string | Element | Iterable<Element> | null | undefined;

const isLauncher = (element: Element | null): element is Launcher =>
  element instanceof HTMLElement || element instanceof SVGElement;

function candidatesOf(request: LauncherRequest): readonly Launcher[] {
  if (request instanceof Element) return [request].filter(isLauncher);
  return [...(typeof request === 'string' ? document.querySelectorAll(request) : (request ?? []))].filter(isLauncher);
}

/** The element beside which a popup opens: where the user is, if nobody names one. Undefined when that is nowhere. */
export function findLauncher(popup: Element, request: LauncherRequest): Launcher | undefined {
  const candidates = candidatesOf(request);
  const launcher = candidates.find((candidate) => !popup.contains(candidate)) ?? candidates[0];
  const { activeElement, body } = document;
  return launcher ?? (isLauncher(activeElement) && activeElement !== body ? activeElement : undefined);
}

/** Remembers where the focus goes back to when something closes that was opened from there. */
export class WayBack {
  /** The launcher and all that it stands in. */
  readonly #places: readonly Launcher[];

  constructor(launcher: Launcher | undefined) {
    const places: Launcher[] = [];
    for (let at: Element | null | undefined = launcher; at; at = at.parentElement) {
      if (at instanceof HTMLElement || at instanceof SVGElement) places.push(at);
    }
    this.#places = places;
  }

  get stop(): Launcher | undefined {
    const [launcher] = this.#places;
    if (launcher?.isConnected)
      return FocusUtils.isFocusable(launcher) ? launcher : FocusUtils.getFirstTabStop(launcher);
    // Its row was drawn again, or has gone. The list around knows which one is the current one now.
    return this.#places.find((place) => place.isConnected && FocusUtils.isFocusable(place));
  }
}

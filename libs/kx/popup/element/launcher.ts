/** Who opens a popup: an element, a selector that finds it, or several elements of which one counts. */
export type LauncherRequest = string | Element | Iterable<Element> | null | undefined;

function candidatesOf(request: LauncherRequest): readonly Element[] {
  if (request instanceof Element) return [request];
  return [...(typeof request === 'string' ? document.querySelectorAll(request) : (request ?? []))];
}

/** The element beside which a popup opens: where the user is, if nobody names one. Undefined when that is nowhere. */
export function findLauncher(popup: Element, request: LauncherRequest): Element | undefined {
  const candidates = candidatesOf(request);
  const launcher = candidates.find((candidate) => !popup.contains(candidate)) ?? candidates[0];
  const { activeElement, body } = document;
  return launcher ?? (activeElement && activeElement !== body ? activeElement : undefined);
}

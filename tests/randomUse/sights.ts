/** All functions in this file run in the page, and are passed there one by one. They can't call each other. */

export interface Target {
  readonly name: string;
  readonly x: number;
  readonly y: number;
}

/**
 * Finds a visible element to press, selected by random numbers from 0 to 1. Undefined if all selected elements are
 * covered, or lead out of the workbench.
 */
export function findTarget(chances: readonly number[]): Target | undefined {
  const controls =
    'button, a[href], input, select, textarea, summary, [tabindex], [role=button], [role=option], [role=tab], [role^=menuitem], [role=row], [role=gridcell]';
  const usableArea = ':is(#stage, body > :not(.workbench-list, .workbench-piece, script))';
  const [kind = 0, ...others] = chances;
  const selector = kind < 0.75 ? controls : '*';
  const all = [...document.querySelectorAll(`${usableArea} :is(${selector})`)].filter((each) =>
    each.checkVisibility({ visibilityProperty: true }),
  );
  for (const chance of others) {
    const element = all[Math.floor(chance * all.length)];
    if (!element) return undefined;
    const link = element.closest('a[href]');
    if (link && !link.getAttribute('href')?.startsWith('#!')) continue;
    element.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'instant' });
    const { x, y, width, height } = element.getBoundingClientRect();
    const center = { x: x + width / 2, y: y + height / 2 };
    const hit = document.elementFromPoint(center.x, center.y);
    if (!hit || !(element.contains(hit) || hit.contains(element))) continue;
    const text = element.textContent?.trim().replace(/\s+/g, ' ').slice(0, 30);
    const label = element.getAttribute('aria-label') ?? (text || element.getAttribute('title'));
    const tag = element.tagName.toLowerCase();
    return { name: `${tag}${element.id && `#${element.id}`} "${label}"`, ...center };
  }
  return undefined;
}

declare global {
  interface Window {
    findLostFocus(): string | undefined;
    /** Call it after removing the focused element on purpose. */
    forgetFocus(): void;
  }
}

/**
 * Runs before the page's own scripts. Adds `findLostFocus`, which describes the element that had the focus and was
 * removed, hidden or disabled, if no other element got the focus. Keyboard users would have to start over at the top of
 * the page.
 */
export function watchFocus(): void {
  const focusable =
    ':is(button, a[href], input, select, textarea, summary, [tabindex], [contenteditable]):not(:disabled)';
  let lastFocused: Element | undefined;
  document.addEventListener('focusin', ({ target }) => {
    if (target instanceof Element) lastFocused = target;
  });
  window.forgetFocus = () => {
    lastFocused = undefined;
  };
  // A press outside of all controls removes the focus on purpose.
  const handlePress = ({ target }: Event) => {
    if (target instanceof Element && !target.closest(focusable)) window.forgetFocus();
  };
  document.addEventListener('pointerdown', handlePress, true);
  // After the last control, Tab leaves the page.
  const handleKeyUp = ({ key }: KeyboardEvent) => {
    if (key === 'Tab' && document.activeElement === document.body) window.forgetFocus();
  };
  document.addEventListener('keyup', handleKeyUp, true);
  // Another piece was opened.
  window.addEventListener('hashchange', window.forgetFocus);
  window.findLostFocus = () => {
    const { activeElement, body } = document;
    if (!lastFocused || (activeElement && activeElement !== body)) return undefined;
    if (
      lastFocused.isConnected &&
      lastFocused.checkVisibility({ visibilityProperty: true }) &&
      !lastFocused.matches(':disabled')
    ) {
      return undefined;
    }
    const text = lastFocused.textContent?.trim().replace(/\s+/g, ' ').slice(0, 30);
    const label = lastFocused.ariaLabel ?? (text || lastFocused.getAttribute('title'));
    return `${lastFocused.localName}${lastFocused.id && `#${lastFocused.id}`} "${label}"`;
  };
}

export function isTyping(): boolean {
  const focused = document.activeElement;
  return focused instanceof HTMLElement && (focused.matches('input, textarea') || focused.isContentEditable);
}

/** Waits until the page is ready. If it isn't after `timeout` milliseconds, returns the reason. */
export async function waitForPage(timeout: number): Promise<string | undefined> {
  const busyContext = window.kx.Context.getPageContext().getBusyContext();
  // When one caller's timeout ends, `whenReady` also cancels those of all others.
  const end = new Promise<string>((resolve) => {
    setTimeout(() => resolve(`Busy for more than ${timeout} ms`), timeout + 1000);
  });
  return Promise.race([busyContext.whenReady(timeout).then(() => undefined, String), end]);
}

/** Waits for all animations, except endless ones. */
export async function waitForMotions(): Promise<void> {
  const ending = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations !== Infinity);
  await Promise.allSettled(ending.map(({ finished }) => finished));
}

/** Describes serious accessibility problems, without minor ones. */
export async function findAccessibilityProblems(): Promise<readonly string[]> {
  const { violations } = await window.axe.run(document, {
    runOnly: ['wcag2a', 'wcag2aa'],
    resultTypes: ['violations'],
  });
  // The focused cell or header is the only tab stop of a grid. Arrow keys lead from there to the scrolling cells.
  const isInFocusedGrid = ({ target: [selector] }: { readonly target: readonly unknown[] }) =>
    document.querySelector(String(selector))?.closest('kx-data-grid')?.contains(document.activeElement) === true;
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .filter(({ id, nodes }) => id !== 'scrollable-region-focusable' || !nodes.every(isInFocusedGrid))
    .map(({ id, nodes }) => `${id}: ${nodes[0]?.html.slice(0, 300)} (${nodes[0]?.failureSummary?.slice(0, 300)})`);
}

/*
 * Connects an element to a menu elsewhere on the page and opens it when the context menu gesture
 * is made. The value is evaluated in advance, while the menu is looked up at the gesture. When the
 * value changes, detection is ended and started again, so that one detection is active at a time.
 */
import type { Binding } from '../../binding/bindingSite.ts';
import type { BindingContext } from '../../binding/expression/index.ts';
import { type BoundExpression, registerNamedBinding } from '../../binding/namedBindings.ts';
import { failures, unwrap, Watcher } from '../../observable/index.ts';
import { getMenu, menuPositions, openContextMenu } from '../contextMenu/menu.ts';
import { type MenuGesture, startDetectContextMenuGesture } from '../gestures/contextMenuGesture.ts';

/**
 * Opens a menu of the page on an element. The menu is found by a selector, or by the id in the element's "contextmenu"
 * attribute.
 */
class ContextMenuBinding extends Watcher implements Binding {
  #endDetection: (() => void) | undefined;

  constructor(
    readonly target: HTMLElement,
    private readonly value: BoundExpression,
    private readonly context: BindingContext,
  ) {
    super();
  }

  protected override run(): void {
    try {
      const value = unwrap(this.value.evaluate(this.context, this.target));
      this.endReading();
      this.#endDetection?.();
      this.#endDetection = startDetectContextMenuGesture(this.target, (event, gesture) =>
        this.#open(value, event, gesture),
      );
    } catch (error) {
      failures.report(error);
    }
  }

  /** Finds the menu only when it is needed, because it may be created after this binding. */
  #open(value: unknown, event: MouseEvent, gesture: MenuGesture): void {
    // The event was handled already, for instance by the same binding on an inner element, which
    // cancels it below after opening its menu.
    if (event.defaultPrevented) return;
    const name = typeof value === 'string' ? value : (this.target.getAttribute('contextmenu') ?? '');
    const menu = typeof value === 'string' ? document.querySelector(name) : document.getElementById(name);
    if (!menu || !isMenu(menu)) {
      throw new Error(`kxContextMenu binding bound to "${name}", which does not reference a valid Kestrix Menu.`);
    }
    // A keyboard gesture has no useful pointer position, so the menu is placed at the element
    // instead of at the event.
    const position = { ...menuPositions[gesture], of: gesture === 'keyboard' ? 'launcher' : event };
    openContextMenu(menu, event, { launcher: this.target, initialFocus: 'menu', position });
    // The browser's own menu is suppressed only if this one is really shown.
    if (menu.checkVisibility()) event.preventDefault();
  }

  override dispose(): void {
    super.dispose();
    this.#endDetection?.();
  }
}

/**
 * An error from getMenu() counts as "not a menu", so that #open() can report it with the name that
 * was looked up.
 */
function isMenu(element: Element): boolean {
  try {
    return getMenu(element) !== undefined;
  } catch {
    return false;
  }
}

export function registerContextMenuBinding(): void {
  registerNamedBinding('kxContextMenu', (element, value, context) => {
    const binding = new ContextMenuBinding(element, value, context);
    binding.start();
    return binding;
  });
}

import { ThemeUtils } from '../../../kernel/theme/themeUtils.ts';
import type { ListHost } from '../listHost.ts';

/** A gap with the size of an item, or a line. */
type Look = 'space' | 'line';

function getLook(): Look {
  const [look] = ThemeUtils.getCachedCSSVarValues(['--kx-private-list-view-global-drop-indicator-default']);
  return look === 'line' ? 'line' : 'space';
}

/** Shows where a drop would land. */
export class DropIndicator {
  #element: HTMLElement | undefined;
  /** Element that is marked because the drop would land inside or next to it. */
  #target: HTMLElement | undefined;

  constructor(private readonly host: ListHost) {}

  contains(target: unknown): boolean {
    return target instanceof Node && this.#element?.contains(target) === true;
  }

  /** A gap gets the size of `model`. */
  showBeside(element: HTMLElement, position: 'before' | 'after', model: HTMLElement = element): void {
    const look = getLook();
    this.#element ??= look === 'line' ? makeLine() : makeGap(model);
    if (look === 'line') this.#mark(element);
    else this.#mark(undefined);
    element[position](this.#element);
  }

  showIn(target: HTMLElement): void {
    this.#element?.remove();
    this.#element = undefined;
    this.#mark(target);
  }

  /** Whether the gap or line is directly before or after an element. */
  isBeside(element: HTMLElement, position: 'before' | 'after'): boolean {
    return (
      (position === 'before' ? this.#element?.nextElementSibling : this.#element?.previousElementSibling) === element
    );
  }

  /** Returns the elements after the gap or line, and those before it, starting with the nearest ones. */
  get neighbours(): Readonly<Record<'after' | 'before', readonly Element[]>> {
    const siblings = [...(this.#element?.parentElement?.children ?? [])];
    const index = this.#element ? siblings.indexOf(this.#element) : 0;
    return { after: siblings.slice(index + 1), before: siblings.slice(0, index).toReversed() };
  }

  clear(): void {
    this.#element?.remove();
    this.#element = undefined;
    this.#mark(undefined);
  }

  #mark(target: HTMLElement | undefined): void {
    this.host.root.classList.toggle('kx-listview-drop', target !== undefined || this.#element !== undefined);
    if (target === this.#target) return;
    this.#target?.classList.remove('kx-drop');
    this.#target = target;
    target?.classList.add('kx-drop');
  }
}

function makeLine(): HTMLElement {
  const line = document.createElement('li');
  line.className = 'kx-listview-drop-target';
  line.role = 'presentation';
  return line;
}

function makeGap(item: HTMLElement): HTMLElement {
  const gap = document.createElement('li');
  gap.className = 'kx-listview-drop-space kx-drop';
  gap.role = 'presentation';
  const { offsetWidth, offsetHeight } = item;
  Object.assign(gap.style, { width: `${offsetWidth}px`, height: `${offsetHeight}px` });
  return gap;
}

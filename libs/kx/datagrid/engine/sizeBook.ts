import { KeyMap } from '../../providers/keys/keyMap.ts';

type Dimension = 'width' | 'height';

const pixelsIn = (text: string) => (text.endsWith('px') ? Number.parseFloat(text) : Number.NaN);

/** Remembers how wide columns and how high rows are, so that few have to be measured: by their keys, and by their classes. */
export class SizeBook {
  readonly #byKey = { width: new KeyMap<unknown, number>(), height: new KeyMap<unknown, number>() };
  readonly #byClass = { width: new Map<string, number>(), height: new Map<string, number>() };

  constructor(private readonly root: HTMLElement) {}

  /** The size that somebody gave a row or column. */
  set(dimension: Dimension, key: unknown, size: number): void {
    this.#byKey[dimension].set(key, size);
  }

  get(dimension: Dimension, key: unknown): number | undefined {
    return this.#byKey[dimension].get(key);
  }

  /** `element` is the header, or what would be one. */
  find(dimension: Dimension, key: unknown, element: HTMLElement): number {
    const known = this.#byKey[dimension].get(key);
    if (known !== undefined) return known;
    const own = pixelsIn(element.style[dimension]);
    return Number.isNaN(own) ? this.measure(dimension, element) : own;
  }

  measure(dimension: Dimension, element: HTMLElement): number {
    const sizes = this.#byClass[dimension];
    const known = sizes.get(element.className);
    if (known !== undefined) return known;
    const probe = document.createElement('div');
    probe.className = element.className;
    probe.style.cssText = element.style.cssText;
    probe.style.visibility = 'hidden';
    probe.style.position = 'absolute';
    this.root.append(probe);
    const { [dimension]: size } = probe.getBoundingClientRect();
    probe.remove();
    if (size > 0) sizes.set(element.className, size);
    return size;
  }

  /** Called when styles may have changed. */
  forgetClasses(): void {
    this.#byClass.width.clear();
    this.#byClass.height.clear();
  }
}

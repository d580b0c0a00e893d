import { KeyMap } from '../../../providers/keys/keyMap.ts';
import type { HeaderAxis } from '../../contexts.ts';

type Dimension = 'width' | 'height';

/** Everything that determines the size of a header: its classes, and the style set by the application. */
export interface Look {
  readonly className: string;
  readonly style: string;
}

const pixelsIn = (text: string) => (text.endsWith('px') ? Number.parseFloat(text) : undefined);

/** Stores widths of columns and heights of rows by key and by look, so that only a few have to be measured. */
export class SizeStore {
  readonly #byKey = { width: new KeyMap<unknown, number>(), height: new KeyMap<unknown, number>() };
  readonly #byLevel = new Map<string, number>();
  readonly #byLook = { width: new Map<string, number>(), height: new Map<string, number>() };

  constructor(private readonly root: HTMLElement) {}

  /** Stores the size that the user gave a row or column. */
  set(dimension: Dimension, key: unknown, size: number): void {
    this.#byKey[dimension].set(key, size);
  }

  /** Stores the size that the user gave a level of headers. */
  setLevel(axis: HeaderAxis, level: number, size: number): void {
    this.#byLevel.set(`${axis} ${level}`, size);
  }

  getLevel(axis: HeaderAxis, level: number): number | undefined {
    return this.#byLevel.get(`${axis} ${level}`);
  }

  /** Returns the size of a row or column. `look` is that of its header, or the look that a header would have. */
  find(dimension: Dimension, key: unknown, look: Look): number {
    return this.#byKey[dimension].get(key) ?? this.measure(dimension, look);
  }

  measure(dimension: Dimension, { className, style }: Look): number {
    const sizes = this.#byLook[dimension];
    const lookKey = `${className} ${style}`;
    const known = sizes.get(lookKey);
    if (known !== undefined) return known;
    const probe = document.createElement('div');
    probe.className = className;
    probe.style.cssText = style;
    const [physical, logical] =
      dimension === 'width' ? [probe.style.width, probe.style.inlineSize] : [probe.style.height, probe.style.blockSize];
    const size = pixelsIn(physical) ?? pixelsIn(logical) ?? this.#layOut(dimension, probe);
    if (size > 0) sizes.set(lookKey, size);
    return size;
  }

  /** Called when styles may have changed. */
  forgetLooks(): void {
    this.#byLook.width.clear();
    this.#byLook.height.clear();
  }

  #layOut(dimension: Dimension, probe: HTMLElement): number {
    probe.style.visibility = 'hidden';
    probe.style.position = 'absolute';
    this.root.append(probe);
    const { [dimension]: size } = probe.getBoundingClientRect();
    probe.remove();
    return size;
  }
}

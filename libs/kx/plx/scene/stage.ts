import { Container } from './container.ts';
import type { Context } from './context.ts';

/** Root of a drawing. Texts in it can't be selected. */
export class Stage extends Container {
  readonly #root: SVGSVGElement;

  constructor(context: Context, root: SVGSVGElement, id: string) {
    super(context, 'g', id);
    this.#root = root;
    this.getElem().addEventListener('selectstart', (event) => event.preventDefault());
    this.setCursor('default');
  }

  getSVGRoot(): SVGSVGElement {
    return this.#root;
  }
}

import { Logger } from '../../kernel/logger.ts';
import { BaseComponent } from '../../plx/component/baseComponent.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import { Displayable } from '../../plx/scene/displayable.ts';
import { DisplayableUtils } from '../../plx/scene/displayableUtils.ts';
import type { ContentRequest, ItemRenderer } from './itemState.ts';
import type { DiagramView } from './view.ts';

type DrawnContent = Displayable | readonly SVGElement[];

const isSvg = (value: unknown): value is SVGElement => value instanceof SVGElement;

/** Replaces an `<svg>` element with its children, since a link's content uses the coordinates of the link. */
function unwrap(elements: readonly SVGElement[]): readonly SVGElement[] {
  const drawing = elements.findIndex((element) => element instanceof SVGSVGElement);
  if (drawing < 0) return elements;
  return [...elements.slice(0, drawing), ...[...(elements[drawing]?.children ?? [])].filter(isSvg)];
}

/** Content that a renderer of the application has drawn for a node or link. */
export class CustomContent {
  readonly #item: Container;
  readonly #view: DiagramView;
  readonly #kind: 'node' | 'link';
  /** Last result of the renderer. */
  #result: unknown;
  #drawnContent: DrawnContent | undefined;
  #pendingResult: Promise<unknown> | undefined;
  /** Promised result that has arrived but isn't drawn yet. */
  #undrawnResult: { readonly result: unknown } | undefined;

  constructor(item: Container, view: DiagramView, kind: 'node' | 'link') {
    this.#item = item;
    this.#view = view;
    this.#kind = kind;
  }

  isDrawn(): boolean {
    return this.#drawnContent !== undefined;
  }

  /** Settles when the promised content of the renderer is available. Undefined if nothing is pending. */
  getPendingContent(): Promise<unknown> | undefined {
    return this.#pendingResult;
  }

  hasUndrawnResult(): boolean {
    return this.#undrawnResult !== undefined;
  }

  /** Returns the visualization that the renderer has returned, if any. */
  getComponent(): BaseComponent | undefined {
    return this.#drawnContent instanceof BaseComponent ? this.#drawnContent : undefined;
  }

  getElements(): readonly SVGElement[] {
    if (!this.#drawnContent) return [];
    return this.#drawnContent instanceof Displayable ? [this.#drawnContent.getOuterElem()] : this.#drawnContent;
  }

  /**
   * Draws the result of the renderer. If a promised result has arrived, draws that instead of calling the renderer
   * again. If the renderer returns nothing, the current content stays.
   * `before` is the pane with a node's child nodes, or the label of a link. New elements are inserted before it.
   */
  draw(renderer: ItemRenderer, request: Omit<ContentRequest, 'parentElement' | 'rootElement'>, before?: Element): void {
    const kind = this.#kind;
    const handler = this.#view.getOptions()._contextHandler;
    if (!handler) {
      Logger.error(`Diagram: could not add custom ${kind} content - context handler is undefined`);
      return;
    }
    const parentElement = this.#item.getContainerElem();
    const undrawnResult = this.#undrawnResult;
    this.#undrawnResult = undefined;
    const result = undrawnResult
      ? undrawnResult.result
      : renderer(handler({ ...request, parentElement, rootElement: this.#result ?? null }));
    if (result instanceof Promise) {
      this.#await(result);
      return;
    }
    const isNothing = result === undefined || result === null;
    if ((isNothing || result === this.#result) && this.#drawnContent) return;
    // Moves the child nodes out of the old drawing, since the new one may not contain them.
    if (before && this.getElements().some((element) => element.contains(before))) parentElement.append(before);
    this.clear();
    if (isNothing) return;
    const svgElements = (Array.isArray(result) ? result : [result]).filter(isSvg);
    const elements = kind === 'link' ? unwrap(svgElements) : svgElements;
    if (result instanceof Displayable && kind === 'node') {
      this.#item.addChild(result);
      this.#drawnContent = result;
    } else if (elements.length > 0) {
      // The renderer may have inserted the child nodes into its drawing.
      const next = before?.parentNode === parentElement ? before : null;
      for (const element of elements) {
        if (!element.contains(parentElement)) parentElement.insertBefore(element, next);
      }
      this.#drawnContent = elements;
    } else {
      Logger.error(`Diagram: could not add custom ${kind} content for the ${kind} `, request.dataContext.id, result);
      return;
    }
    this.#result = result;
  }

  clear(): void {
    const drawn = this.#drawnContent;
    this.#drawnContent = undefined;
    this.#result = undefined;
    if (drawn instanceof Displayable) this.#item.removeChild(drawn);
    else for (const element of drawn ?? []) this.#view.touchedElements.removeWhenReleased(element);
  }

  #await(result: Promise<unknown>): void {
    const wait = async () => {
      let value: unknown;
      try {
        value = await result;
      } catch (error) {
        Logger.error(`Diagram: Failed to load custom ${this.#kind} content:`, error);
      }
      if (this.#pendingResult !== pendingResult) return;
      this.#pendingResult = undefined;
      this.#undrawnResult = { result: value };
    };
    const pendingResult = wait();
    this.#pendingResult = pendingResult;
  }

  /** Returns the bounds of the content in the coordinates of the item. */
  getBox(): Rectangle | undefined {
    const drawn = this.#drawnContent;
    // A visualization takes up its full size, even if it hasn't drawn anything there yet.
    const component = this.getComponent();
    if (component?.getWidth()) return new Rectangle(0, 0, component.getWidth(), component.getHeight());
    if (drawn instanceof Displayable) return drawn.getDimensions(this.#item);
    return drawn?.[0] && DisplayableUtils.getSvgDimensions(drawn[0]);
  }
}

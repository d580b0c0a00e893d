import './customContent.css';
import type { Rectangle } from '../geom/rectangle.ts';
import { Container } from '../scene/container.ts';
import { Displayable } from '../scene/displayable.ts';

type Renderer = (context: Readonly<Record<string, unknown>>) => unknown;

/**
 * Content that an application's renderer draws for an item: a node of the drawing, SVG elements, or HTML elements and
 * text, which are placed on top of the item. Each render replaces the previous content.
 */
export class CustomContent extends Container {
  #overlay: HTMLElement | undefined;

  /**
   * Returns false if the renderer draws nothing, so that the component has to draw the item itself. `bounds` are in the
   * coordinates of the stage.
   */
  renderContent(renderer: Renderer | null | undefined, context: Record<string, unknown>, bounds: Rectangle): boolean {
    this.clearContent();
    const drawing = this.getCtx();
    const record = drawing.fixRendererContext({ ...context, parentElement: this.getContainerElem() });
    const content = renderer?.(record);
    if (content instanceof Displayable) {
      this.addChild(content);
      return true;
    }
    const parts: readonly unknown[] = Array.isArray(content) ? content : [content];
    this.getContainerElem().append(...parts.filter((part) => part instanceof SVGElement));
    const overlayParts = parts
      .filter((part) => part instanceof HTMLElement || typeof part === 'string')
      .filter((part) => part !== '');
    if (overlayParts.length > 0) this.#addOverlay(overlayParts, bounds);
    return this.getContainerElem().hasChildNodes() || overlayParts.length > 0;
  }

  clearContent(): void {
    for (let index = this.getNumChildren() - 1; index >= 0; index--) this.getChildAt(index)?.destroy();
    this.removeChildren();
    this.getContainerElem().replaceChildren();
    this.#overlay?.remove();
    this.#overlay = undefined;
  }

  override setAlpha(alpha: number): void {
    super.setAlpha(alpha);
    this.#showAlpha();
  }

  #showAlpha(): void {
    if (this.#overlay) this.#overlay.style.opacity = `${this.getAlpha()}`;
  }

  override destroy(): void {
    this.clearContent();
    super.destroy();
  }

  #addOverlay(nodes: readonly (Node | string)[], { x, y, w, h }: Rectangle): void {
    const drawing = this.getCtx();
    const overlay = document.createElement('div');
    overlay.className = 'kx-plx-item-content';
    Object.assign(overlay.style, { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` });
    overlay.append(...nodes);
    drawing.getContainer().append(overlay);
    drawing.getOverlayAttachedCallback()?.(overlay);
    this.#overlay = overlay;
    this.#showAlpha();
  }
}

/*
 * Keeps the SVG definitions of one drawing in its `defs` element and counts their users. Clip
 * paths and masks are counted by id: a use builds the element if it's absent, and the release by
 * the last user discards it. Fills are counted per fill object instead, and their element is kept
 * for reuse after it leaves the page. A mask is painted with a gradient, so using or releasing a
 * mask does the same to that fill.
 */
import type { ClipPath } from './clipPath.ts';
import type { DefinedFill } from './fill.ts';
import { createGradientElement } from './gradientElement.ts';
import type { Mask } from './mask.ts';
import { ownerOf } from './owners.ts';
import { createPatternElement } from './patternElement.ts';
import { PatternFill } from './patternFill.ts';
import { createElement, createWith, urlOf } from './svgElements.ts';
import { uniqueIds } from './uniqueIds.ts';

interface FillDefinition {
  readonly element: SVGElement;
  users: number;
}

/** SVG definitions that nodes of one drawing refer to. Each exists as long as something uses it. */
export class Definitions {
  readonly #root: SVGSVGElement;
  #element: SVGDefsElement | undefined;
  readonly #byId = new Map<string, Element>();
  readonly #users = new Map<string, number>();
  /** Includes fills that aren't in use, since a fill keeps its id. */
  readonly #fills = new WeakMap<DefinedFill, FillDefinition>();

  constructor(root: SVGSVGElement) {
    this.#root = root;
  }

  /** Created on first use, since many drawings define nothing. */
  get element(): SVGDefsElement {
    if (!this.#element) {
      this.#element = createElement('defs');
      this.#root.prepend(this.#element);
    }
    return this.#element;
  }

  append(element: Element): void {
    this.element.append(element);
    if (element.id) this.#byId.set(element.id, element);
  }

  remove(element: Element): void {
    // A `Displayable` that owns the element gives up its own fills, clip path and mask here, which
    // lowers their counts in turn.
    ownerOf(element)?.destroy();
    element.remove();
    // Another element may have been appended with the same id since. Its entry has to stay, or it
    // could no longer be found.
    if (this.#byId.get(element.id) === element) this.#byId.delete(element.id);
  }

  removeById(id: string): void {
    const element = this.#byId.get(id);
    if (element) this.remove(element);
  }

  isUsed(id: string): boolean {
    return this.#users.has(id);
  }

  addUser(id: string): void {
    this.#users.set(id, (this.#users.get(id) ?? 0) + 1);
  }

  /** Removes the definition with its last user. */
  removeUser(id: string): void {
    // An id without recorded users gives -1 and is treated like a last release, so its definition
    // is removed too.
    const remainingUsers = (this.#users.get(id) ?? 0) - 1;
    if (remainingUsers > 0) {
      this.#users.set(id, remainingUsers);
      return;
    }
    this.#users.delete(id);
    this.removeById(id);
  }

  /** Adds a user of the fill, and returns the id of its definition. Each call needs a later call of `releaseFill`. */
  useFill(fill: DefinedFill): string {
    let definition = this.#fills.get(fill);
    if (!definition) {
      const element =
        fill instanceof PatternFill
          ? createPatternElement(fill, uniqueIds.shared.next('pat'))
          : createGradientElement(fill, uniqueIds.shared.next('Gr'));
      definition = { element, users: 0 };
      this.#fills.set(fill, definition);
    }
    // Only the step from 0 to 1 user attaches the element. A fill that was released and is used
    // again gets the same element back, with the same id.
    if (definition.users++ === 0) this.element.append(definition.element);
    return definition.element.id;
  }

  releaseFill(fill: DefinedFill): void {
    const definition = this.#fills.get(fill);
    if (definition && definition.users > 0 && --definition.users === 0) definition.element.remove();
  }

  useClipPath(clip: ClipPath): string {
    const id = clip.getId();
    if (!this.#byId.has(id)) {
      const element = createElement('clipPath', id);
      element.append(...clip.getRegions().map(({ tag, attributes }) => createWith(tag, attributes)));
      this.append(element);
    }
    this.addUser(id);
    return id;
  }

  releaseClipPath(clip: ClipPath): void {
    this.removeUser(clip.getId());
  }

  useMask(mask: Mask): string {
    const id = mask.getId();
    // Runs even if the mask element exists already, because `releaseMask` releases the gradient on
    // each call and the two counts must match.
    const fill = urlOf(this.useFill(mask.getGradient()));
    if (!this.#byId.has(id)) {
      const { x, y, w, h } = mask.getBounds();
      const element = createElement('mask', id);
      element.append(createWith('rect', { x, y, width: w, height: h, fill }));
      this.append(element);
    }
    this.addUser(id);
    return id;
  }

  releaseMask(mask: Mask): void {
    this.removeUser(mask.getId());
    this.releaseFill(mask.getGradient());
  }
}

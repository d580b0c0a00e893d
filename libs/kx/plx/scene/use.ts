/*
 * Shows a node again through a `use` element that links to it by id. The constructor makes sure
 * that the target has an id and is in the definitions, then registers as its user. Destroying the
 * copy ends this registration.
 */
import type { Id } from '../component/contract.ts';
import type { Context } from './context.ts';
import { Displayable } from './displayable.ts';
import { uniqueIds } from './uniqueIds.ts';

/** Draws a copy of another node. The original is in the definitions until the last `Use` of it is destroyed. */
export class Use extends Displayable {
  readonly #targetId: string;
  #isDestroyed = false;

  constructor(context: Context, x: number, y: number, target: Displayable, id?: Id) {
    super(context, 'use', id);
    if (target.getId() === undefined) target.setId(uniqueIds.use.next('use'));
    this.#targetId = String(target.getId());
    const definitions = context.getDefinitions();
    // Only the first copy moves the target's element, which takes it out of its previous place in
    // the page.
    if (!definitions.isUsed(this.#targetId)) {
      target.getElem().id = this.#targetId;
      definitions.append(target.getElem());
    }
    definitions.addUser(this.#targetId);
    this._elem.setAttribute('href', `#${this.#targetId}`);
    this.setX(x);
    this.setY(y);
  }

  getX(): number {
    return this.getNumber('x');
  }

  setX(x: number): this {
    return this.SetSvgProperty('x', x, 0);
  }

  getY(): number {
    return this.getNumber('y');
  }

  setY(y: number): this {
    return this.SetSvgProperty('y', y, 0);
  }

  override destroy(): void {
    // A repeated call must not remove a user twice.
    if (!this.#isDestroyed) this.getCtx().getDefinitions().removeUser(this.#targetId);
    this.#isDestroyed = true;
    super.destroy();
  }
}

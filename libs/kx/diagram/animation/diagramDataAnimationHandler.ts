import { Animator } from '../../plx/anim/animator.ts';
import { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import type { Id } from '../../plx/component/contract.ts';
import type { Container } from '../../plx/scene/container.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { DiagramLink } from '../items/diagramLink.ts';
import type { DiagramPicture } from '../items/picture.ts';
import { animateCollapse, animateLink } from './linkAnimation.ts';
import { addEffect, fadeIn, Phase } from './motion.ts';
import type { DiagramAnimationState, LinkSnapshot } from './snapshot.ts';

/** Returns the links by their ids. A promoted link is listed under the id of each link that it represents. */
function indexByLinkIds<Link extends DiagramLink | LinkSnapshot>(
  links: Iterable<Link>,
  idsOf: (link: Link) => readonly Id[],
): KeyMap<Id, Link> {
  const found = new KeyMap<Id, Link>();
  for (const link of links) for (const id of idsOf(link)) found.set(id, link);
  return found;
}

/** Animates a change of a diagram: removed, moved and added items. */
export class DiagramDataAnimationHandler extends DataAnimationHandler {
  readonly #content: Container;
  readonly #old: DiagramAnimationState;
  readonly #picture: DiagramPicture;

  /** `content` contains the picture, and moves with it. */
  constructor(
    content: Container,
    deleteContainer: Container,
    duration: number,
    old: DiagramAnimationState,
    picture: DiagramPicture,
  ) {
    super(content.getCtx(), deleteContainer, duration);
    this.#content = content;
    this.#old = old;
    this.#picture = picture;
  }

  getOldDiagram(): DiagramAnimationState {
    return this.#old;
  }

  getNewDiagram(): DiagramPicture {
    return this.#picture;
  }

  animate(): void {
    const [content, end] = [this.#content, this.#content.getMatrix()];
    // Links are placed relative to the final positions of their containers.
    this.#animateLinks();
    this.constructAnimation(this.#old.nodes, this.#picture.roots);
    if (this.#old.matrix.equals(end)) return;
    content.setMatrix(this.#old.matrix);
    const animator = addEffect(content, this, Phase.update);
    animator.addProp(Animator.TYPE_MATRIX, content, content.getMatrix, content.setMatrix, end);
  }

  /**
   * When a container opens, its promoted links split into the links that they represent. When it closes, these merge
   * again.
   */
  #animateLinks(): void {
    const old = indexByLinkIds(this.#old.links, ({ representedIds }) => representedIds);
    const next = indexByLinkIds(this.#picture.links.values(), (link) => link.getRepresentedIds());
    const kept = new Set<LinkSnapshot>();
    for (const link of this.#picture.links.values()) {
      const ids = link.getRepresentedIds();
      const before = new Set(ids.map((id) => old.get(id)).filter((one) => one !== undefined));
      for (const one of before) kept.add(one);
      if (before.size > 1) animateCollapse(link, [...before], this, this.#content);
      else if (before.size === 0) fadeIn(link, this);
      else for (const one of before) animateLink(link, one, this, this.#content);
    }
    for (const link of this.#old.links) {
      const isThere = kept.has(link) || link.representedIds.some((id) => next.has(id));
      if (!isThere) link.animateDelete(this, this.getDeleteContainer());
    }
  }
}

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
  const linksById = new KeyMap<Id, Link>();
  for (const link of links) for (const id of idsOf(link)) linksById.set(id, link);
  return linksById;
}

/** Animates a change of a diagram: removed, moved and added items. */
export class DiagramDataAnimationHandler extends DataAnimationHandler {
  readonly #content: Container;
  readonly #oldState: DiagramAnimationState;
  readonly #picture: DiagramPicture;

  /** `content` is the pane that contains the picture. */
  constructor(
    content: Container,
    deleteContainer: Container,
    duration: number,
    oldState: DiagramAnimationState,
    picture: DiagramPicture,
  ) {
    super(content.getCtx(), deleteContainer, duration);
    this.#content = content;
    this.#oldState = oldState;
    this.#picture = picture;
  }

  getOldDiagram(): DiagramAnimationState {
    return this.#oldState;
  }

  getNewDiagram(): DiagramPicture {
    return this.#picture;
  }

  animate(): void {
    const [content, endMatrix] = [this.#content, this.#content.getMatrix()];
    // Must run first, while the containers are at their final positions. The next step moves them back to their old
    // ones.
    this.#animateLinks();
    this.constructAnimation(this.#oldState.nodes, this.#picture.roots);
    if (this.#oldState.matrix.equals(endMatrix)) return;
    content.setMatrix(this.#oldState.matrix);
    const animator = addEffect(content, this, Phase.update);
    animator.addProp(Animator.TYPE_MATRIX, content, content.getMatrix, content.setMatrix, endMatrix);
  }

  /**
   * When a container opens, its promoted links split into the links that they represent. When it closes, the links
   * merge again.
   */
  #animateLinks(): void {
    const oldLinks = indexByLinkIds(this.#oldState.links, ({ representedIds }) => representedIds);
    const newLinks = indexByLinkIds(this.#picture.links.values(), (link) => link.getRepresentedIds());
    const animatedLinks = new Set<LinkSnapshot>();
    for (const link of this.#picture.links.values()) {
      const ids = link.getRepresentedIds();
      const previousLinks = new Set(ids.map((id) => oldLinks.get(id)).filter((one) => one !== undefined));
      for (const previous of previousLinks) animatedLinks.add(previous);
      if (previousLinks.size > 1) animateCollapse(link, [...previousLinks], this, this.#content);
      else if (previousLinks.size === 0) fadeIn(link, this);
      else for (const previous of previousLinks) animateLink(link, previous, this, this.#content);
    }
    for (const link of this.#oldState.links) {
      const isStillShown = animatedLinks.has(link) || link.representedIds.some((id) => newLinks.has(id));
      if (!isStillShown) link.animateDelete(this, this.getDeleteContainer());
    }
  }
}

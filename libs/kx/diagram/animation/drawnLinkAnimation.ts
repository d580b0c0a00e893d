/*
 * Animates links whose elements come from the application. The path is interpolated by the
 * animator of the caller, while the other elements use a separate fade effect, whose end callback
 * restores their styles.
 */
import { Animator } from '../../plx/anim/animator.ts';
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { createPathArray, getPathString, type PathCommands } from '../../plx/geom/pathCommands.ts';
import type { DiagramLink } from '../items/diagramLink.ts';
import { addEffect, Phase } from './motion.ts';

/** Returns elements that together contain everything except the path. */
const findElementsAround = (elements: Iterable<Element>, path: Element | undefined): readonly Element[] =>
  [...elements].flatMap((element) => {
    if (element === path) return [];
    // Opacity also applies to descendants, so a group around the path can't be faded itself. For a
    // group with a path and a text, just the text is returned.
    return path && element.contains(path) ? findElementsAround(element.children, path) : [element];
  });

function fadeInElement(element: SVGElement, animator: Animator): () => void {
  const ownOpacity = element.style.opacity;
  // Must be read before the element is hidden, or the animation would end at 0.
  const endOpacity = Number(getComputedStyle(element).opacity);
  const show = (opacity: number) => {
    element.style.opacity = `${opacity}`;
  };
  show(0);
  animator.addProp(Animator.TYPE_NUMBER, element, () => 0, show, endOpacity);
  return () => {
    // Restores the inline value, so that style sheets determine the opacity again if there was
    // none.
    element.style.opacity = ownOpacity;
  };
}

/**
 * Animates a link that the application draws itself. The line moves from its old path to the new one, and everything
 * else fades in at the new position.
 */
export function animateDrawnLink(
  link: DiagramLink,
  oldPath: string | undefined,
  animator: Animator,
  handler: DataAnimationHandler,
): void {
  const path = link.getDrawnPath();
  const newPath = path?.getAttribute('d');
  const isMoving = !!path && !!newPath && !!oldPath;
  if (isMoving) {
    const start = createPathArray(oldPath);
    const draw = (commands: PathCommands) => path.setAttribute('d', getPathString(commands));
    draw(start);
    animator.addProp(Animator.TYPE_PATH, path, () => start, draw, createPathArray(newPath));
  }
  const cleanups: (() => void)[] = [];
  const fadeAnimator = addEffect(link, handler, Phase.insert, () => {
    for (const cleanUp of cleanups) cleanUp();
  });
  // If the line can't move because either path is missing, it fades in with the rest.
  for (const element of findElementsAround(link.getCustomElements(), isMoving ? path : undefined)) {
    if (element instanceof SVGElement) cleanups.push(fadeInElement(element, fadeAnimator));
  }
}

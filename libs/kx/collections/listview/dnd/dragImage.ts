import { copyAppearance } from '../../../widget/gestures/dragImage.ts';

const stateClasses = ['kx-selected', 'kx-focus', 'kx-focus-highlight', 'kx-hover', 'kx-listview-current-item'];

function copyItem(item: HTMLElement, isCard: boolean): HTMLElement {
  const copy = copyAppearance(item);
  for (const element of [copy, ...copy.querySelectorAll('*')]) element.classList.remove(...stateClasses);
  copy.classList.toggle('kx-listview-item-drag-image', !isCard);
  // Removes copied styles, so that those of the drag image apply. Rows have no background of their own, and would blend
  // into the rows below.
  Object.assign(copy.style, { background: '', borderRadius: '', boxShadow: '' });
  return copy;
}

/** Creates the image of dragged items, in a list that looks like theirs. */
export function createDragImage(
  list: HTMLElement,
  items: readonly HTMLElement[],
  { className, isCard, getWidth }: { className: string; isCard: boolean; getWidth: (item: HTMLElement) => number },
): HTMLElement {
  const image = document.createElement('ul');
  image.className = `${list.className} ${className}`;
  image.classList.remove('kx-component-initnode');
  image.classList.toggle('kx-listview-card-layout', isCard);
  const tops = items.map((item) => item.getBoundingClientRect().top);
  const top = Math.min(...tops);
  const [first] = items;
  if (items.length === 1 && first) {
    const copy = copyItem(first, isCard);
    copy.classList.add('kx-drag');
    image.append(copy);
    Object.assign(image.style, { width: `${getWidth(first)}px`, height: `${first.offsetHeight}px` });
    return image;
  }
  Object.assign(image.style, { width: `${list.offsetWidth}px`, height: `${list.offsetHeight}px` });
  items.forEach((item, index) => {
    const copy = copyItem(item, isCard);
    const place = { position: 'absolute', top: `${(tops[index] ?? top) - top}px`, width: `${item.offsetWidth}px` };
    Object.assign(copy.style, place);
    image.append(copy);
  });
  return image;
}

import '../kestrix-composites/kx-vkm/action-sheet/index.ts';
import '../kestrix-composites/kx-vkm/alert-box/index.ts';
import '../kestrix-composites/kx-vkm/contextual-action-sheet/index.ts';

const ids = {
  'kx-vkm-action-sheet': 'actionSheet',
  'kx-vkm-alert-box': 'alertBox',
  'kx-vkm-contextual-action-sheet': 'contextualActionSheet',
} as const;

/** Adds the elements that `dialogUtils` uses to the end of the start page, where they stay. Returns these elements. */
export function placeDialogs(body: Element): readonly Element[] {
  return Object.entries(ids).map(([tag, id]) => {
    const element = document.createElement(tag);
    element.id = id;
    // The page's own binding doesn't have to process them.
    element.dataset.kxBindingProvider = 'none';
    body.append(element);
    return element;
  });
}

/*
 * Measures opening and closing a popup 200 times through the popup service, against showing and
 * hiding a positioned div. Each run gets a page of 1,000 cards from createPage, which is removed
 * afterwards. Both sides read the popup's height while it is visible, so that each round includes
 * the layout.
 */
import { PopupService } from 'kxs/kxpopupcore';
import { measure } from './harness.ts';

function createPage() {
  const page = document.createElement('main');
  for (let count = 0; count < 1000; count++) {
    const card = document.createElement('section');
    // Four elements and their section make five per card, or 5,000 in all.
    card.innerHTML = `<h3>Customer ${count}</h3><p>Berlin</p><button>Call</button><i></i>`;
    page.append(card);
  }
  const popup = document.createElement('div');
  popup.textContent = 'Rosalind Achterberg signs for all three sites.';
  popup.hidden = true;
  popup.style.position = 'absolute';
  page.append(popup);
  document.body.append(page);
  // Lays out the page in advance, so that neither side has to.
  page.getBoundingClientRect();
  return { page, popup };
}

const times = 200;
const service = PopupService.getInstance();

// Baseline: showing a plain div next to the same button, which takes almost no time. A popup takes about 0.6 ms.
measure({
  name: 'widgets/open and close a popup in a page of 5,000 nodes',
  goal: 55,
  prepare: createPage,
  work({ popup }) {
    let height = 0;
    const position = { my: 'left top', at: 'left bottom', of: 'button' };
    for (let count = 0; count < times; count++) {
      service.open({ popup, position, layerSelectors: 'kx-popup-layer', events: {} });
      height += popup.offsetHeight;
      service.close({ popup });
    }
    return height;
  },
  baseline({ popup }) {
    let height = 0;
    for (let count = 0; count < times; count++) {
      popup.hidden = false;
      // Finds the first button in the document, so an earlier page must be removed before. Without
      // a button, the empty rectangle places the popup at 0, 0.
      const { left, bottom } = document.querySelector('button')?.getBoundingClientRect() ?? new DOMRect();
      Object.assign(popup.style, { left: `${left}px`, top: `${bottom}px` });
      height += popup.offsetHeight;
      popup.hidden = true;
    }
    return height;
  },
  cleanUp: ({ page }) => page.remove(),
});

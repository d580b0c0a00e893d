import { expect, it } from 'vitest';
import { keepFocusInLists } from './focusPlace.ts';

it('moves the focus from a removed entry to the next one, even if the next one has fewer buttons', async () => {
  const page = document.createElement('ul');
  page.innerHTML = '<li><button>Show more</button><button>First</button></li><li><button>Second</button></li>';
  document.body.append(page);
  const controller = new AbortController();
  keepFocusInLists(page, controller.signal);
  page.querySelectorAll('button')[1]?.focus();
  page.firstElementChild?.remove();
  await expect.poll(() => document.activeElement?.textContent).toBe('Second');
  controller.abort();
  page.remove();
});

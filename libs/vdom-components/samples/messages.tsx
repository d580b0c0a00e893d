/*
 * Shows messages across the page, which can be closed and brought back, and below a field, one for
 * each severity. `Banners` holds the list: closing removes an item by its key, and the button
 * restores the full list.
 */
import { useState } from 'preact/hooks';
import { type BannerMessage, ComponentMessageContainer, MessageBanner, severities } from '../messages/index.ts';
import { createSample } from './show.tsx';

const banners: readonly BannerMessage[] = [
  { summary: '1 change did not sync', detail: 'The account was deleted by somebody else.' },
  { severity: 'warning', summary: 'Kerrigan Cold Storage has no visit planned this month' },
  { severity: 'confirmation', summary: 'Offer sent', timestamp: '2026-02-28T09:15:00Z' },
  { severity: 'info', summary: 'Prices change on 1 March', closeAffordance: 'off' },
  { severity: 'none', detail: 'Limerick is closed today.' },
];

/**
 * Resolves to true once the animation has finished. The empty frame stands for the element's own
 * style, so a message fades in from slightly above, and leaves the same way.
 */
const animateMessage = (element: Element, phase: 'enter' | 'exit') => {
  const hidden = { opacity: 0, translate: '0 -8px' };
  const frames = phase === 'enter' ? [hidden, {}] : [{}, hidden];
  return element.animate(frames, { duration: 200 }).finished.then(() => true);
};
const animations = { enter: true, exit: true };

function Banners() {
  // Keys are assigned before anything is removed, so each stays with its message.
  const all = banners.map((data, key) => ({ key, data }));
  const [shown, show] = useState(all);
  return (
    <>
      <MessageBanner
        data={shown}
        onClose={({ key }) => show((old) => old.filter((item) => item.key !== key))}
        animations={animations}
        startAnimation={animateMessage}
      />
      <p>
        <button type="button" class="vkm-button vkm-button-second" onClick={() => show(all)}>
          Show all
        </button>
      </p>
    </>
  );
}

export const showMessages = createSample(() => (
  <>
    <h3>Across the page</h3>
    <Banners />
    <h3>Below a field</h3>
    <ComponentMessageContainer
      messages={severities.map((severity) => ({ severity, detail: `A message of the severity "${severity}"` }))}
    />
  </>
));

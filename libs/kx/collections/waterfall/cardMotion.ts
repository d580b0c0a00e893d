import { fadeIn, fadeOut, slideIn } from '../../kernel/animation/animationUtils.ts';
import { toMilliseconds } from '../../kernel/animation/times.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';

/** However many cards come, the last ones begin to move so soon, in milliseconds. */
const longestDelay = 1000;

/** Has cards come up one after the other. */
export async function enter(cards: readonly HTMLElement[]): Promise<void> {
  const [step = ''] = ThemeUtils.getCachedCSSVarValues(['--kx-private-animation-global-card-entrance-delay-increment']);
  const increment = toMilliseconds(step);
  await Promise.all(
    cards.map(async (card, index) => {
      const options = { delay: `${Math.min(longestDelay, index * increment)}ms`, duration: '300ms' };
      await Promise.all([slideIn(card, { ...options, offsetY: '300px' }), fadeIn(card, options)]);
    }),
  );
}

/** They stay out of sight until the page has taken them away. */
export async function leave(cards: readonly HTMLElement[]): Promise<void> {
  await Promise.all(cards.map((card) => fadeOut(card, { duration: '100ms', persist: 'all' })));
}

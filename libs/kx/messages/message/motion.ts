import { startAnimation } from '../../kernel/animation/startAnimation.ts';
import { subtreeHidden, subtreeShown } from '../../widget/subtrees.ts';

/** Shows a message with an animation that gradually makes room for it. */
export async function openContent(content: HTMLElement): Promise<void> {
  content.hidden = false;
  subtreeShown(content);
  await startAnimation(content, 'open', [{ effect: 'expand' }, { effect: 'fadeIn' }]);
  const detail = content.querySelector<HTMLElement>('.kx-message-detail');
  // Long details scroll, so they must be reachable by keyboard.
  if (detail && detail.scrollHeight > detail.clientHeight) detail.tabIndex = 0;
}

export async function closeContent(content: HTMLElement): Promise<void> {
  await startAnimation(content, 'close', [{ effect: 'collapse' }, { effect: 'fadeOut' }]);
  content.hidden = true;
  subtreeHidden(content);
}

import { startAnimation } from '../../kernel/animation/startAnimation.ts';
import { subtreeHidden, subtreeShown } from '../../widget/subtrees.ts';

/** Lets the content of a message come, and others beside it make room. */
export async function openContent(content: HTMLElement): Promise<void> {
  content.hidden = false;
  subtreeShown(content);
  await startAnimation(content, 'open', [{ effect: 'expand' }, { effect: 'fadeIn' }]);
  const detail = content.querySelector<HTMLElement>('.kx-message-detail');
  // A long one scrolls, for which the keyboard has to get there.
  if (detail && detail.scrollHeight > detail.clientHeight) detail.tabIndex = 0;
}

export async function closeContent(content: HTMLElement): Promise<void> {
  await startAnimation(content, 'close', [{ effect: 'collapse' }, { effect: 'fadeOut' }]);
  content.hidden = true;
  subtreeHidden(content);
}

/** Whether the page runs on a phone or a tablet, where a focused input brings up the keyboard. */
export const isMobile = ({ userAgent, maxTouchPoints }: Pick<Navigator, 'userAgent' | 'maxTouchPoints'> = navigator) =>
  /Android|iPhone|iPad|iPod|Mobile/.test(userAgent) ||
  // Tablets that pass themselves off as computers.
  (userAgent.includes('Macintosh') && maxTouchPoints > 1);

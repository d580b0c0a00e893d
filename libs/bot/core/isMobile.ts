/** Whether the page runs on a phone or tablet, where focusing an input opens the keyboard. */
export const isMobile = ({ userAgent, maxTouchPoints }: Pick<Navigator, 'userAgent' | 'maxTouchPoints'> = navigator) =>
  /Android|iPhone|iPad|iPod|Mobile/.test(userAgent) ||
  // Tablets that identify themselves as computers.
  (userAgent.includes('Macintosh') && maxTouchPoints > 1);

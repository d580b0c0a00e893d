let activeMoves = 0;

/** Whether a part of the page is being moved within the page. */
export function isMovingInPage(): boolean {
  return activeMoves > 0;
}

/**
 * Calls `move`, which moves elements within the page. View models of composites inside these elements aren't notified
 * that they left the page.
 */
export function moveWithinPage(move: () => void): void {
  activeMoves++;
  try {
    move();
  } finally {
    activeMoves--;
  }
}

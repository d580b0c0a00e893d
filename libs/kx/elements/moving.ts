let moves = 0;

/** Whether a part of the page is being moved within the page. */
export function isMovingInPage(): boolean {
  return moves > 0;
}

/**
 * Moves a part of the page to another place in it. View models of composites inside it aren't notified that they left
 * the page.
 */
export function movingInPage(move: () => void): void {
  moves++;
  try {
    move();
  } finally {
    moves--;
  }
}

let moves = 0;

/** Whether a part of the page is on its way to another place in it. */
export function isMovingInPage(): boolean {
  return moves > 0;
}

/** Moves a part of the page to another place in it. To the view models of composites in there, it never left. */
export function movingInPage(move: () => void): void {
  moves++;
  try {
    move();
  } finally {
    moves--;
  }
}

/*
 * Plays the app's part with a `goBack` that sets `depth` again, and checks which history entry the
 * browser ends up at.
 */
import { expect, it, vi } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { PageHistory } from './pageHistory.ts';

const app = useOfflineApp({ platform: 'web' });

const isAt = (index: number | undefined) => vi.waitFor(() => expect(history.state?.index).toBe(index));

it("goes back in the app when the browser does, and restores the browser's history if the app stays where it is", async () => {
  let depth = 0;
  const goBack = vi.fn(async () => pages.setDepth(depth));
  const pages = new PageHistory(app.runtime, goBack);
  pages.setDepth(2);
  await isAt(2);

  depth = 1;
  history.back();
  await vi.waitFor(() => expect(goBack).toHaveBeenCalledOnce());
  await isAt(1);
  // A dialog has handled this step.
  history.back();
  // `depth` is still 1, so the browser, now at index 0, is sent forward to index 1.
  await vi.waitFor(() => expect(goBack).toHaveBeenCalledTimes(2));
  await isAt(1);
  history.forward();
  await isAt(1);

  pages.setDepth(0);
  await isAt(undefined);
  // Moves that the app makes itself don't count as the user going back.
  expect(goBack).toHaveBeenCalledTimes(2);
});

/*
 * Checks that links to YouTube and to a configured video site become player addresses, and that
 * other links give undefined.
 */
import { expect, test } from 'vitest';
import { getPlayerAddress } from './videos.ts';

/**
 * The player address already has a query, which shows that entry_id is added and the rest stays.
 */
const hub = { host: 'films.example', player: 'https://films.example/player?skin=dark' };

test.for([
  ['https://www.youtube.com/watch?list=1&v=aB-3_x#t=2', 'https://www.youtube.com/embed/aB-3_x'],
  ['https://youtu.be/aB3?t=4', 'https://www.youtube.com/embed/aB3'],
  ['https://www.youtube.com/watch?v=', undefined],
  ['https://elsewhere.example/?to=youtube.com/watch?v=aB3', undefined],
  ['https://films.example/media/Pumps/1_ab?from=chat', 'https://films.example/player?skin=dark&entry_id=1_ab'],
  ['https://films.example/about', undefined],
])('the player of %s is %s', ([address, player]) => {
  expect(getPlayerAddress(address ?? '', hub)).toBe(player);
});

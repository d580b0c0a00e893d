/*
 * Checks that stored values reach only the matching address, and that a follower gets earlier and
 * later values.
 */
import { expect, it } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { HandOver } from './handOver.ts';

useOfflineApp();

it('hands over each value only once, and only to the address for which it was stored', () => {
  const picked = new HandOver<string>('picked');
  picked.put('Ann', 'edit-1');
  // The address is part of the cache key, so the first two calls look under other keys and leave
  // "Ann" in place.
  expect([picked.take(), picked.take('edit-2'), picked.take('edit-1'), picked.take('edit-1')]).toEqual([
    undefined,
    undefined,
    'Ann',
    undefined,
  ]);
});

it('passes stored and new values to a follower until it stops following', () => {
  const links = new HandOver<string>('link');
  const taken: string[] = [];
  links.put('first');
  const stopFollowing = links.follow((link) => taken.push(link));
  links.put('second');
  stopFollowing();
  links.put('third');
  expect([taken, links.take()]).toEqual([['first', 'second'], 'third']);
});

import { Runtime } from 'vkcore';

/** Milliseconds between checks whether another day has begun. */
const interval = 60_000;

/**
 * Calls the listener when a new day has begun, since screens that stay open would otherwise call yesterday "Today".
 * Returns a function that stops listening.
 */
export function followDay(listener: () => void): () => void {
  let day = new Date().toDateString();
  const check = () => {
    const today = new Date().toDateString();
    if (today === day) return;
    day = today;
    listener();
  };
  const timer = setInterval(check, interval);
  // Timers may pause while the phone sleeps.
  const stopFollowingLife = Runtime.current.platform.appLife.on('activeChange', check);
  return () => {
    clearInterval(timer);
    stopFollowingLife();
  };
}

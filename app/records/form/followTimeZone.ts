import { Runtime } from 'vkcore';
import { readZoneOffsets } from '../../shell/formatting/moments.ts';

/** Milliseconds between checks while the app is open. */
const checkInterval = 60_000;

/** Calls the listener when the phone has changed its time zone. Returns a function that stops listening. */
export function followTimeZone(listener: () => void): () => void {
  let zone = readZoneOffsets();
  const check = () => {
    if (zone === readZoneOffsets()) return;
    zone = readZoneOffsets();
    listener();
  };
  const timer = setInterval(check, checkInterval);
  const unsubscribe = Runtime.current.platform.appLife.on('activeChange', ({ active }) => active && check());
  return () => {
    clearInterval(timer);
    unsubscribe();
  };
}

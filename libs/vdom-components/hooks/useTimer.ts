import { useEffect, useState } from 'preact/hooks';

export interface TimerOptions {
  readonly isStarted: boolean;
  /** In milliseconds. */
  readonly delay?: number | undefined;
}

/** Whether the delay has passed since the start. */
export function useTimer({ isStarted, delay = 0 }: TimerOptions): boolean {
  const [isOver, setOver] = useState(false);
  useEffect(() => {
    if (!isStarted) {
      setOver(false);
      return;
    }
    const timer = setTimeout(() => setOver(true), delay);
    return () => clearTimeout(timer);
  }, [isStarted, delay]);
  return isStarted && isOver;
}

/** Whether loading takes long enough to show an indicator. For shorter loads, it would only flicker. */
export const useLoadingIndicatorTimer = (isLoading: boolean): boolean => useTimer({ isStarted: isLoading, delay: 50 });

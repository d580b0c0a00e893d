import { useEffect, useRef, useState } from 'preact/hooks';
import type { ListData } from './listData.ts';

/**
 * How long old rows stay visible while new ones are loading, in milliseconds. Most responses arrive sooner, so nothing
 * flickers.
 */
const oldRowsDuration = 150;

/**
 * Returns the data to show. While new data is loading, the old data is returned for a moment. After that, `isLate` is
 * true.
 */
export function useShownData<Data, Key>(data: ListData<Data, Key> | undefined) {
  const [isLate, setIsLate] = useState(false);
  const lastData = useRef(data);
  if (data) lastData.current = data;
  const isLoading = !data;
  useEffect(() => {
    if (!isLoading) return;
    const timer = setTimeout(() => {
      lastData.current = undefined;
      setIsLate(true);
    }, oldRowsDuration);
    return () => {
      clearTimeout(timer);
      setIsLate(false);
    };
  }, [isLoading]);
  return { shownData: data ?? lastData.current, isLate: isLoading && isLate };
}

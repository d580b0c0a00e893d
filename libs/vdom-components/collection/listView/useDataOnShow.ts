import { useEffect, useRef, useState } from 'preact/hooks';
import type { ListData } from './listData.ts';

/** How long rows may stay that will be exchanged, in milliseconds. Most answers come sooner, and nothing flickers. */
const patience = 150;

/** What a list shows: what it has, or for a moment what it had. After that, it says that it waits. */
export function useDataOnShow<Data, Key>(data: ListData<Data, Key> | undefined) {
  const [isLate, setIsLate] = useState(false);
  const last = useRef(data);
  if (data) last.current = data;
  const isLoading = !data;
  useEffect(() => {
    if (!isLoading) return;
    const timer = setTimeout(() => {
      last.current = undefined;
      setIsLate(true);
    }, patience);
    return () => {
      clearTimeout(timer);
      setIsLate(false);
    };
  }, [isLoading]);
  return { shown: data ?? last.current, isLate: isLoading && isLate };
}

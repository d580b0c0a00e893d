/**
 * Keeps the newest size while a timer runs: the first call sets the time of delivery, later ones
 * only replace the size.
 */
export type ResizeListener = (width: number, height: number) => void;

export interface ThrottledListener {
  readonly call: ResizeListener;
  stop(): void;
}

/** Limits calls to one per interval, with the latest size. */
export function throttleListener(listener: ResizeListener, interval: number): ThrottledListener {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let size: Parameters<ResizeListener>;
  const deliver = () => {
    // Reset before the listener runs, so that a call from within it starts a new timer.
    timer = undefined;
    listener(...size);
  };
  return {
    call(...latest) {
      size = latest;
      timer ??= setTimeout(deliver, interval);
    },
    stop: () => clearTimeout(timer),
  };
}

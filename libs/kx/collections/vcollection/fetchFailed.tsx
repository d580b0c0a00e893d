import type { RefObject } from 'preact';

interface FetchFailedProps {
  /** Gets the focus when the button is removed. */
  readonly rows: RefObject<HTMLElement | null>;
  readonly class: string;
  readonly message: string;
  readonly label: string;
  readonly retry: () => void;
}

/** Says that some rows couldn't be loaded, and offers to try again. */
export function FetchFailed({ class: className, message, label, rows, retry }: FetchFailedProps) {
  const handleClick = ({ currentTarget }: Event) => {
    if (currentTarget === document.activeElement) rows.current?.focus({ preventScroll: true });
    retry();
  };
  return (
    <div class={className} role="alert">
      <p>{message}</p>
      <button type="button" class="vkm-button vkm-button-outline" onClick={handleClick}>
        {label}
      </button>
    </div>
  );
}

interface FetchFailedProps {
  readonly class: string;
  readonly message: string;
  readonly label: string;
  readonly retry: () => void;
}

/** Says that not all rows are there, and offers to try again. */
export function FetchFailed({ class: className, message, label, retry }: FetchFailedProps) {
  return (
    <div class={className} role="alert">
      <p>{message}</p>
      <button type="button" class="vkm-button vkm-button-outline" onClick={retry}>
        {label}
      </button>
    </div>
  );
}

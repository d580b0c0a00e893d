import type { ComponentChildren } from 'preact';
import { useCallback, useRef } from 'preact/hooks';
import { Layer } from '../layer/layer.tsx';
import './modal.css';

interface Props {
  readonly isOpen: boolean;
  /** Called for clicks beside the content, unless they started inside it. */
  readonly onBackdropClick?: (() => void) | undefined;
  readonly children?: ComponentChildren;
}

/** Shows its content in front of the page, which gets no clicks. The caller has to handle focus and keys. */
export function Modal({ isOpen, onBackdropClick, children }: Props) {
  const startedOnBackdrop = useRef(false);
  const handleMouseDown = useCallback(({ target, currentTarget }: MouseEvent) => {
    startedOnBackdrop.current = target === currentTarget;
  }, []);
  const handleClick = (event: MouseEvent) => {
    if (event.target !== event.currentTarget) return;
    event.stopPropagation();
    if (startedOnBackdrop.current) onBackdropClick?.();
  };
  if (!isOpen) return null;
  return (
    <Layer>
      <div class="kx-modal">
        <div class="kx-modal-backdrop" />
        <div class="kx-modal-container" {...{ onMouseDown: handleMouseDown, onClick: handleClick }}>
          {children}
        </div>
      </div>
    </Layer>
  );
}

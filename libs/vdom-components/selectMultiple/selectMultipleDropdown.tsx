import type { ComponentChildren, RefObject } from 'preact';
import { useLayoutEffect } from 'preact/hooks';
import { Floating } from '../floating/floating.tsx';
import { useOutsideClick } from '../hooks/useOutsideClick.ts';
import { Layer } from '../layer/layer.tsx';
import { useBackButton } from '../layer/useBackButton.ts';
import { gap, limitHeight } from './room.ts';
import { type RoomOnPage, useRoom } from './useRoom.ts';

interface Props {
  /** The field beside which the dropdown opens. */
  readonly anchorRef: RefObject<HTMLElement | null>;
  readonly dropdownRef: RefObject<HTMLDivElement | null>;
  readonly id?: string | undefined;
  /** The available room when the dropdown opened. Undefined while it's closed. */
  readonly startRoom: RoomOnPage | undefined;
  /**
   * Called when the owner should close the dropdown. There is no event if the user pressed the back button of a phone,
   * if the field was hidden, or if it's out of view while the focus is in the dropdown.
   */
  readonly onAutoDismiss: (event?: KeyboardEvent | MouseEvent) => void;
  readonly children?: ComponentChildren;
}

/** Dropdown beside a field, at least as wide as the field. */
export function SelectMultipleDropdown({ anchorRef, dropdownRef, id, startRoom, onAutoDismiss, children }: Props) {
  const isOpen = startRoom !== undefined;
  useOutsideClick({ isDisabled: !isOpen, ref: [anchorRef, dropdownRef], handler: onAutoDismiss });
  useBackButton(isOpen, onAutoDismiss);
  const room = useRoom(anchorRef, startRoom, onAutoDismiss);
  const isOutOfView = room?.isFieldOutOfView ?? false;
  useLayoutEffect(() => {
    // Browsers take the focus from hidden elements, so it has to return to the field first.
    if (isOutOfView && dropdownRef.current?.contains(document.activeElement)) onAutoDismiss();
  }, [isOutOfView]);
  if (!room) return null;
  const handleKey = (event: KeyboardEvent) => {
    if (!event.defaultPrevented && (event.key === 'Escape' || event.key === 'Tab')) onAutoDismiss(event);
  };
  const style = {
    minInlineSize: `${room.fieldWidth}px`,
    maxBlockSize: limitHeight(room),
    // If the field is out of view, the dropdown would cover other content.
    visibility: room.isFieldOutOfView ? 'hidden' : '',
  };
  return (
    <Layer>
      <Floating
        ref={dropdownRef}
        anchorRef={anchorRef}
        placement={`${room.side}-start`}
        offsetValue={{ mainAxis: gap, crossAxis: 0 }}
      >
        <div id={id} class="kx-select-multiple-dropdown" style={style} {...{ onKeyDown: handleKey }}>
          {children}
        </div>
      </Floating>
    </Layer>
  );
}

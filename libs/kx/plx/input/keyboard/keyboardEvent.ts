import { Agent } from '../../util/agent.ts';
import { BaseEvent } from '../baseEvent.ts';

type KeyPress = Pick<ToolkitKeyboardEvent, 'keyCode' | 'shiftKey'>;

/** Keyboard event. Exported as `KeyboardEvent`. */
export class ToolkitKeyboardEvent extends BaseEvent<KeyboardEvent> {
  static readonly KEYDOWN = 'keydown';
  static readonly KEYUP = 'keyup';
  static readonly KEYPRESS = 'keypress';

  static readonly TAB = 9;
  static readonly ENTER = 13;
  static readonly SHIFT = 16;
  static readonly CONTROL = 17;
  static readonly ESCAPE = 27;
  static readonly SPACE = 32;
  static readonly PAGE_UP = 33;
  static readonly PAGE_DOWN = 34;
  static readonly LEFT_ARROW = 37;
  static readonly UP_ARROW = 38;
  static readonly RIGHT_ARROW = 39;
  static readonly DOWN_ARROW = 40;
  static readonly ZERO = 48;
  static readonly M = 77;
  static readonly F2 = 113;
  static readonly NUMPAD_ZERO = 96;
  static readonly NUMPAD_PLUS = 107;
  static readonly NUMPAD_MINUS = 109;
  static readonly GECKO_PLUS = 61;
  static readonly GECKO_MINUS = 173;
  static readonly WEBKIT_PLUS = 187;
  static readonly WEBKIT_MINUS = 189;
  static readonly OPEN_ANGLED_BRACKET = 188;
  static readonly CLOSE_ANGLED_BRACKET = 190;
  static readonly OPEN_BRACKET = 219;
  static readonly CLOSE_BRACKET = 221;

  readonly keyCode: number;
  readonly charCode: number;
  readonly location: number;
  /** Ctrl or Command. */
  readonly ctrlKey: boolean;
  readonly altKey: boolean;
  readonly shiftKey: boolean;
  readonly repeat: boolean;
  readonly bubbles: boolean;
  readonly cancelable: boolean;
  readonly view: Window | null;

  constructor(native: KeyboardEvent) {
    super(native);
    this.keyCode = native.keyCode;
    this.charCode = native.charCode;
    this.location = native.location;
    this.ctrlKey = native.ctrlKey || native.metaKey;
    this.altKey = native.altKey;
    this.shiftKey = native.shiftKey;
    this.repeat = native.repeat;
    this.bubbles = native.bubbles;
    this.cancelable = native.cancelable;
    this.view = native.view;
  }

  static isPlus(event: KeyPress): boolean {
    return event.keyCode === ToolkitKeyboardEvent.NUMPAD_PLUS || (isPlusKey(event) && event.shiftKey);
  }

  static isEquals(event: KeyPress): boolean {
    return isPlusKey(event) && !event.shiftKey;
  }

  static isMinus(event: KeyPress): boolean {
    return event.keyCode === ToolkitKeyboardEvent.NUMPAD_MINUS || (isMinusKey(event) && !event.shiftKey);
  }

  static isUnderscore(event: KeyPress): boolean {
    return isMinusKey(event) && event.shiftKey;
  }
}

/** Firefox has its own codes for these two keys. */
function isPlusKey({ keyCode }: KeyPress): boolean {
  const { GECKO_PLUS, WEBKIT_PLUS } = ToolkitKeyboardEvent;
  return keyCode === (Agent.browser === 'firefox' ? GECKO_PLUS : WEBKIT_PLUS);
}

function isMinusKey({ keyCode }: KeyPress): boolean {
  const { GECKO_MINUS, WEBKIT_MINUS } = ToolkitKeyboardEvent;
  return keyCode === (Agent.browser === 'firefox' ? GECKO_MINUS : WEBKIT_MINUS);
}

/** Creates a function that recognizes a key by its names, or by its code on platforms that provide no name. */
const isKey =
  (...names: readonly (string | number)[]) =>
  (key: string | number): boolean =>
    names.includes(key);

export const isArrowUpKeyEvent = isKey('ArrowUp', 'Up', 38);
export const isArrowDownKeyEvent = isKey('ArrowDown', 'Down', 40);
export const isArrowLeftKeyEvent = isKey('ArrowLeft', 'Left', 37);
export const isArrowRightKeyEvent = isKey('ArrowRight', 'Right', 39);
export const isEnterKeyEvent = isKey('Enter', 13);
export const isEscapeKeyEvent = isKey('Escape', 'Esc', 27);
export const isF2KeyEvent = isKey('F2', 113);
export const isTabKeyEvent = isKey('Tab', 9);
export const isHomeKeyEvent = isKey('Home', 36);
export const isEndKeyEvent = isKey('End', 35);
export const isSpaceBarKeyEvent = isKey(' ', 'Spacebar', 32);
export const isMetaKeyEvent = isKey('Meta', 'OS', 91, 93, 224);
export const isLetterAKeyEvent = isKey('a', 'A', 65);
export const isNumberFiveKeyEvent = isKey('5', 53);

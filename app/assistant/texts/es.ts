import { en } from './en.ts';

/** Prepared for when the assistant service supports Spanish. Missing texts are in English. */
export const es: Readonly<Record<string, string>> = {
  ...en,
  TBQ_HEADER: 'Asistente',
  TBQ_INIT_WAIT: 'Conectando…',
  TBQ_INIT_FAIL: 'No se puede contactar con el asistente. Se intentará de nuevo.',
  TBQ_ERROR_UNK: 'Lo siento, no ha funcionado. Inténtelo de nuevo o dígalo con otras palabras.',
  TBQ_DEAF: 'No le oigo. Permita que la aplicación use el micrófono, o escríbame.',
  TBQ_INPUT_HINT: 'Pregunte o cuénteme algo',
  VK_1901_ERROR: 'No hay conexión. El asistente volverá con ella.',
  VK_WARNING_DELETEFOREVER: '¿Borrar toda la conversación? No se puede deshacer.',
  VK_ACTION_CANCEL: 'Conservar',
  VK_ACTION_DELETEFOREVER: 'Borrar',
  VK_RESULTS:
    '{COUNT, plural, =0 {No he encontrado {OBJ_TYPE_PLURAL}. Pruebe con otras palabras.} one {Aquí está: {OBJ_TYPE}.} other {He encontrado # {OBJ_TYPE_PLURAL}.}}',
  VK_OPEN_RECORDS: '{OBJ_TYPE} sin cerrar',
  VK_PROMPT: '¿Qué {OBJ_TYPE}? Diga su nombre.',
  VK_RESPONSE_YES: 'Sí',
  VK_RESPONSE_NO: 'No',
  VK_CREATE_SUCCESS: 'Guardado: {OBJ_TYPE}.',
  VK_CANCEL_CREATE: 'No se ha creado nada.',
  VK_CREATE_CONFIRM_PROMPT: 'Esto es lo que guardaría:',
  VK_CONFIRM_CONTINUE_PROMPT: '¿Lo guardo?',
  VK_ACTION_CREATE_CONFIRM_YES: 'Guardar',
  VK_ACTION_CREATE_CONFIRM_NO: 'No guardar',
  VK_CANCELLED: 'De acuerdo, no he guardado nada.',
  VK_LEFT: 'De acuerdo, empecemos de nuevo. ¿Qué necesitas?',
  VK_NEXT_PAGE: 'Mostrar más',
  VK_PREV_PAGE: 'Atrás',
};

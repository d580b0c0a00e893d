import { en } from './en.ts';

/** Unused until the assistant service supports Spanish. Missing texts are in English. */
export const es: Readonly<Record<string, string>> = {
  ...en,
  TBQ_HEADER: 'Asistente',
  TBQ_INIT_WAIT: 'Conectando…',
  TBQ_INIT_FAIL: 'No se puede contactar con el asistente. Reintentando…',
  TBQ_ERROR_UNK: 'Algo ha ido mal. Inténtelo de nuevo o dígalo con otras palabras.',
  TBQ_DEAF: 'El asistente no puede oírle. Permita el acceso al micrófono o escriba.',
  TBQ_INPUT_HINT: 'Pregunte por sus registros',
  VK_1901_ERROR: 'Está sin conexión. El asistente volverá cuando la recupere.',
  VK_WARNING_DELETEFOREVER: '¿Borrar toda la conversación? No se puede deshacer.',
  VK_ACTION_CANCEL: 'Conservar',
  VK_ACTION_DELETEFOREVER: 'Borrar',
  VK_RESULTS:
    '{COUNT, plural, =0 {No se han encontrado {OBJ_TYPE_PLURAL}. Pruebe con otras palabras.} one {Aquí está: {OBJ_TYPE}.} other {Aquí tiene # {OBJ_TYPE_PLURAL}.}}',
  VK_OPEN_RECORDS: '{OBJ_TYPE} sin cerrar',
  VK_OMITTED: 'Sin limitar a {CONDITIONS}.',
  VK_PROMPT: '¿Qué {OBJ_TYPE}? Diga su nombre.',
  VK_RESPONSE_YES: 'Sí',
  VK_RESPONSE_NO: 'No',
  VK_CREATE_SUCCESS: 'Guardado: {OBJ_TYPE}.',
  VK_CANCEL_CREATE: 'No se ha creado nada.',
  VK_CREATE_CONFIRM_PROMPT: 'Se guardará lo siguiente:',
  VK_CONFIRM_UNLINKED: 'Hay varias coincidencias para «{NAME}», así que no se vincula a ninguna.',
  VK_CONFIRM_CONTINUE_PROMPT: '¿Guardarlo?',
  VK_ACTION_CREATE_CONFIRM_YES: 'Guardar',
  VK_ACTION_CREATE_CONFIRM_NO: 'No guardar',
  VK_CANCELLED: 'De acuerdo, no se ha guardado nada.',
  VK_LEFT: 'De acuerdo, empezamos de nuevo. ¿Qué necesita?',
  VK_NEXT_PAGE: 'Mostrar más',
  VK_PREV_PAGE: 'Mostrar anteriores',
};

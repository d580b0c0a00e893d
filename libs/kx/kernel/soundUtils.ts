export { playAudioFromURL, playDefaultNotificationSound } from 'vdom-components/utils';

export { TextArea } from '../textFields/textArea.tsx';

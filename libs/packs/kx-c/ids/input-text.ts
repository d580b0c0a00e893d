export { InputText } from '../textFields/inputText.tsx';

export { InputPassword } from '../textFields/inputPassword.tsx';

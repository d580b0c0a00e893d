export { Button, type ButtonOptions } from '../controls/button/plainButton.ts';

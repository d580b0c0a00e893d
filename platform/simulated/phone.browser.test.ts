// The phone must behave in a browser as it does in Node.
import './phone.test.ts';

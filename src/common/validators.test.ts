import { expect, test } from 'vitest';
import { joinPhoneNumber, validPassword, validPhoneNumber } from './validators.ts';

test.each([
  ['a1b2c', false],
  ['a1b2c3', true],
  ['a'.repeat(20), true],
  ['a'.repeat(21), false],
  ['abc!@#$%^&*?_-', true],
  // The service would refuse it later.
  ['abc.def', false],
  ['abc def', false],
  ['abc+def', false],
])('password %s is valid: %s', (text, valid) => expect(validPassword(text)).toBe(valid));

test.each([
  ['13800000000', true],
  ['19900000000', true],
  ['14200000000', false],
  ['15400000000', false],
  ['19400000000', false],
  ['12800000000', false],
  ['1380000000', false],
  ['+8613800000000', false],
])('phone number %s is valid: %s', (text, valid) => expect(validPhoneNumber(text)).toBe(valid));

test.each([
  ['+86 138-0013-8000', '13800138000'],
  // As iPhones copy it from a contact.
  ['\u202d+86 138\u00a00013\u00a08000\u202c', '13800138000'],
  ['0086 138–0013–8000', '13800138000'],
  ['138００１３８０００', '138００１３８０００'],
  ['138 0013 80001', '138 0013 80001'],
  ['王 工-01', '王 工-01'],
])('%s is read as %s', (text, read) => expect(joinPhoneNumber(text)).toBe(read));

export function validPassword(text: string): boolean {
  return /^[a-zA-Z0-9!@#$%^&*?_-]{6,20}$/.test(text);
}

/** A mainland mobile number: eleven digits, the first three of which belong to an operator. */
export function validPhoneNumber(text: string): boolean {
  return /^1(3\d|4[014-9]|5[0-35-9]|6[0235-9]|7\d|8\d|9[0-35-9])\d{8}$/.test(text);
}

/**
 * A copied number may have "+86" before it, blanks or dashes in it, and on iPhones signs that nobody sees. Any other
 * text stays as it is, also wide digits: they come from an input method, whose text mustn't change while it is written.
 */
export function joinPhoneNumber(text: string): string {
  const digits = text.replace(/[\s\p{Dash}\p{Cf}]/gu, '').replace(/^(\+86|0086)/, '');
  return validPhoneNumber(digits) ? digits : text;
}

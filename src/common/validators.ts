export function validPassword(text: string): boolean {
  return /^[a-zA-Z0-9!@#$%^&*?_-]{6,20}$/.test(text);
}

/** A mainland mobile number: eleven digits, the first three of which belong to an operator. */
export function validPhoneNumber(text: string): boolean {
  return /^1(3\d|4[014-9]|5[0-35-9]|6[0235-9]|7\d|8\d|9[0-35-9])\d{8}$/.test(text);
}

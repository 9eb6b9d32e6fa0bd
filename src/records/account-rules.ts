/** Rules for the fields of an account. The patterns are written so that even very long texts are checked quickly. */

export const isValidPassword = (text: string): boolean => /^[a-zA-Z0-9 ]{1,30}$/.test(text);

export const isValidEmail = (text: string): boolean =>
  /^[a-zA-Z0-9][^\s@]*@[a-zA-Z0-9-]+(\.[a-zA-Z0-9-]+)*\.[a-zA-Z]{2,15}$/.test(text);

/** A first or last name in the letters of any script. */
export const isValidFirstOrLastName = (text: string): boolean => /^[\p{L}\p{M} '’-]{2,30}$/u.test(text);

export const removeNonDigits = (text: string): string => text.replace(/\D/g, '');

/** Formats a CPF, a Brazilian's tax number, as "123.456.789-09". Also works while the user is still typing. */
export function formatCpf(cpf: string): string {
  const digits = removeNonDigits(cpf);
  if (digits.length > 14) return digits;
  return digits
    .replace(/(\d{3})(\d)/, '$1.$2')
    .replace(/(\d{3})(\d)/, '$1.$2')
    .replace(/(\d{3})(\d{1,2})$/, '$1-$2');
}

/**
 * Calculates the next check digit of a CPF. Each digit is multiplied by its distance from the check digit, and the sum
 * is taken modulo 11.
 */
function calculateNextCpfCheckDigit(previousDigits: string): number {
  const sum = [...previousDigits].reduce(
    (sum, digit, i) => sum + Number(digit) * (previousDigits.length + 1 - i),
    0,
  );
  return sum % 11 < 2 ? 0 : 11 - (sum % 11);
}

/** Adds the two check digits to the first nine digits of a Brazilian tax number (CPF). */
export function addCpfCheckDigits(firstNineDigits: string): string {
  const withFirstDigit = firstNineDigits + String(calculateNextCpfCheckDigit(firstNineDigits));
  return withFirstDigit + String(calculateNextCpfCheckDigit(withFirstDigit));
}

/** Returns whether the CPF's check digits are correct. A CPF of eleven equal digits is never valid. */
export function validaCPF(cpf: string): boolean {
  const digits = removeNonDigits(cpf);
  return digits.length === 11 && !/^(.)\1*$/.test(digits) && addCpfCheckDigits(digits.slice(0, 9)) === digits;
}

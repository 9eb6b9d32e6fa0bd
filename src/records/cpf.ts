/** Writes the digits of a CPF in its form, "123.456.789-09", as far as they go. */
export function formatCpf(text: string): string {
  const digits = text.replace(/\D/g, '');
  if (digits.length > 14) return digits;
  return digits
    .replace(/(\d{3})(\d)/, '$1.$2')
    .replace(/(\d{3})(\d)/, '$1.$2')
    .replace(/(\d{3})(\d{1,2})$/, '$1-$2');
}

/** The digit that follows these in a CPF: their sum, each weighted by its distance from it, modulo 11. */
function checkDigit(digits: string): number {
  const sum = [...digits].reduce((sum, digit, i) => sum + Number(digit) * (digits.length + 1 - i), 0);
  return sum % 11 < 2 ? 0 : 11 - (sum % 11);
}

/** The whole CPF that begins with these nine digits. */
export function completeCpf(digits: string): string {
  const withFirst = digits + String(checkDigit(digits));
  return withFirst + String(checkDigit(withFirst));
}

/** Whether the check digits are right. All digits alike would be, too, and are nobody's CPF. */
export function validaCPF(text: string): boolean {
  const digits = text.replace(/\D/g, '');
  return digits.length === 11 && !/^(.)\1*$/.test(digits) && completeCpf(digits.slice(0, 9)) === digits;
}

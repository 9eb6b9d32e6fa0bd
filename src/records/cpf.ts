/** Writes the digits of a CPF in its form, "123.456.789-09", as far as they go. */
export function formatCpf(text: string): string {
  const digits = text.replace(/\D/g, '');
  if (digits.length > 14) return digits;
  return digits
    .replace(/(\d{3})(\d)/, '$1.$2')
    .replace(/(\d{3})(\d)/, '$1.$2')
    .replace(/(\d{3})(\d{1,2})$/, '$1-$2');
}

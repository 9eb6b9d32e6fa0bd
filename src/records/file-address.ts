/** Removes the signature from a file's address. The server adds a new signature in each response. */
export const removeSignatureFromFileAddress = (address: string): string => address.split('?')[0];

/**
 * Converts a record to a text, to compare two versions of the record. Leaves out empty fields and the signatures of
 * file addresses, because these may differ in each response.
 */
export const toComparableText = (record: unknown): string =>
  JSON.stringify(record, (_, value: unknown) =>
    value === '' || (Array.isArray(value) && !value.length) ? undefined : value,
  ).replace(/(https?:[^\s"<>?\\]+)\?[^\s"<>\\]*/g, '$1');

export const areAddressesOfSameFile = (address = '', otherAddress = ''): boolean =>
  !!otherAddress && removeSignatureFromFileAddress(address) === removeSignatureFromFileAddress(otherAddress);

/** Ambit and Ambit2, told by the product name: they keep settings, modes and routes in formats of their own. */
export const isAmbit12 = (productName: string | null | undefined): boolean =>
  productName === 'Suunto Ambit' || Boolean(productName?.startsWith('Suunto Ambit 2'));

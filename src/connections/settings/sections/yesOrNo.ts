export const yesOrNo = (value: boolean): string => (value ? 'oui' : 'non');

/** What HR's records hold, word by word. */

export const listSexo = ['Masculino', 'Feminino'];

export const estadosCivis = [
  'Casado',
  'Desquitado',
  'União Estável',
  'Divorciado',
  'Outros',
  'Separado',
  'Solteiro',
  'Viúvo',
];

/** Options for fields in HR's records. The server stores exactly these texts. */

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

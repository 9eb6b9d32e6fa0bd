/** The cities that people can choose for their address. */
export const cities =
  `Americana,Antônio Prado,Aracaju,Balneário Camboriú,Belo Horizonte,Belém,Bento Gonçalves,Blumenau,Brasília,Campinas,Campo Grande,Canela,Canoas,Carlos Barbosa,Caruaru,Cascavel,Caxias,Caxias do Sul,Chapecó,Concórdia,Criciúma,Cuiabá,Curitiba,Duque de Caxias,Farroupilha,Feira de Santana,Flores da Cunha,Florianópolis,Fortaleza,Foz do Iguaçu,Garibaldi,Goiânia,Gramado,Guaporé,Guarapuava,Guarulhos,João Pessoa,Joinville,Juiz de Fora,Jundiaí,Lages,Londrina,Macapá,Maceió,Manaus,Maringá,Natal,Nova Petrópolis,Nova Prata,Novo Hamburgo,Olinda,Osasco,Osório,Palmas,Passo Fundo,Passos,Pelotas,Petrópolis,Piracicaba,Ponta Grossa,Porto Alegre,Porto Velho,Recife,Ribeirão Preto,Rio Branco,Rio de Janeiro,Salvador,Santa Maria,Santo André,Santos,Sorocaba,São Bernardo do Campo,São José dos Campos,São Leopoldo,São Luís,São Marcos,São Paulo,Teresina,Uberlândia,Vacaria,Valinhos,Varginha,Veranópolis,Vitória`.split(
    ',',
  );

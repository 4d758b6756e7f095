/** The pages of the help window. Keys stand in them as "{action}". */

const KEYS = `
| Tuş | Ne yapar |
| --- | --- |
| {moveForward} {moveLeft} {moveBack} {moveRight} | Yürü |
| {attack} | Saldır (basılı tut) |
| {skill1} {skill2} {skill3} {skill4} | Beceriler |
| {potionHp} / {potionMp} | Can / mana iksiri |
| {interact} | Ganimeti al, kasabalılarla konuş |
| {targetNext} | Sonraki hedef |
| {mount} | Ata bin, attan in |
| {inventory} · {character} · {skills} | Envanter · Karakter · Beceriler |
| {quests} · {map} · {friends} · {guild} | Görevler · Harita · Arkadaşlar · Lonca |
| F1 | Bu pencere |
| Esc | Açık pencereyi kapat, oyun menüsü |

Tuşları Ayarlar penceresinden değiştirebilirsin.`;

const FINGERS = `
- Soldaki çubukla yürü; yere dokunmak da oraya götürür.
- Ekranı kaydırıp kamerayı çevir, iki parmakla yakınlaş.
- Canavara dokununca yanına yürüyüp saldırırsın.
- Bir eşyanın menüsü, üstüne uzun basınca açılır.
- Bütün pencereler sağ üstteki menüdedir.`;

const COMMANDS = `
## Sohbet komutları

| Komut | Ne yapar |
| --- | --- |
| \`/f Ad mesaj\` | Fısılda; \`/r mesaj\` son fısıldayana yanıt verir |
| \`/davet Ad\` | Gruba çağır; \`/g mesaj\` grupla konuşur, \`/ayril\` gruptan çıkarır |
| \`/l mesaj\` | Loncanla konuş; \`/lonca davet Ad\` loncaya çağırır |
| \`/ticaret Ad\` | Ticaret iste |
| \`/duello Ad\` | Düelloya çağır; \`/teslim\` pes eder |
| \`/sikayet Ad sebep\` | Bir oyuncuyu şikâyet et |`;

interface Page {
  title: string;
  text: string;
  /** For whoever plays with the fingers. */
  touchText?: string;
}

const PAGES = {
  tuslar: {
    title: "Tuşlar",
    text: `${KEYS}\n\n## Dokunmatik ekran\n${FINGERS}\n${COMMANDS}`,
    touchText: `${FINGERS}\n${COMMANDS}\n\n## Klavye\n${KEYS}`,
  },
  siniflar: {
    title: "Sınıflar",
    text: `
**Savaşçı** yakından dövüşür ve en dayanıklı sınıftır. Güç vuruşunu, Dayanıklılık canını artırır.

**Suikastçı** en hızlı vuran ve en çok kritik yapan sınıftır, ama daha az dayanır. Çeviklik onun asıl niteliğidir.

**Büyücü** uzaktan büyü atar. Zeka hem büyüsünü hem manasını artırır. Canavarları yanına yaklaştırma.

Her sınıfın dört aktif, iki pasif becerisi vardır; dördüncü aktif beceri 30. seviyede açılır. Seviye atladıkça kazandığın puanları Karakter ({character}) ve Beceriler ({skills}) pencerelerinde dağıtırsın.`,
  },
  arti: {
    title: "Artı basma",
    text: `
Kasabadaki **Demirci** silahını, zırhını ve takılarını +9'a kadar yükseltir. Her basamak eşyayı güçlendirir, altın ve yükseltme malzemesi ister.

- Başarı şansı her basamakta azalır; pencerede basmadan önce görürsün.
- Yüksek basamaklarda başarısızlık eşyanın artısını düşürebilir.
- **Hızır Duası** şansı artırır, **Koruma Tılsımı** başarısızlıkta eşyayı korur.

Malzemeyi Satıcı satar, Minik cevherden yapar; boss sandıklarından da çıkar.`,
  },
  efsun: {
    title: "Efsun",
    text: `
Efsunlar eşyaya ek özellikler verir: güç, can, kritik şansı, canavarlara karşı güç ve daha fazlası. Bir eşyada en çok beş efsun olur.

- **Efsun Mührü** yeni bir efsun ekler; eşyada ne kadar çok efsun varsa şans o kadar azdır.
- **Efsun Kâğıdı** var olan efsunları yeniden dağıtır.
- **Aktarım Taşı** efsunları benzer bir eşyaya taşır.

Hepsi **Demirci**'de yapılır.`,
  },
  nadirlik: {
    title: "Nadirlik",
    text: `
Bir eşyanın rengi ne kadar değerli olduğunu gösterir:

1. Sıradan
2. Nadir
3. Destansı
4. Efsanevi

Boss'lardan kendi renkleriyle parlayan çok nadir eşyalar da düşebilir; en değerlileri **Mistik** olanlardır. Seçtiğin canavarın yanındaki “!” işareti, ondan düşebilecekleri gösterir.`,
  },
  metin: {
    title: "Metin taşları",
    text: `
Metin taşları haritalarda belirir ve haritada işaretlidir. Vurdukça çevresinde canavarlar uyanır; önce onları temizlemek çoğu zaman daha güvenlidir.

Kırılan taştan ruh taşları, efsun malzemeleri ve ekipman düşebilir. Ruh taşlarını **Demirci**'de silahının ve zırhının yuvalarına takarsın.`,
  },
  zindan: {
    title: "Zindanlar",
    text: `
İlk zindan 25. seviyede açılır. Kapısı Fısıltı Vadisi'nin kasabasındadır; seviye aralığını, giriş ücretini ve kuralları orada görürsün.

- Grup lideri girer, diğerlerine gelip gelmeyecekleri sorulur.
- Zindan bölüm bölüm açılır; son bölümde boss bekler.
- Ölüm hakkın sınırlıdır. Hakkın bitince zindan senin için sona erer.`,
  },
  lonca: {
    title: "Lonca ve savaş",
    text: `
Loncanı Lonca penceresinde ({guild}) kurar, bir loncaya oradan başvurursun. Üyelerin kestiği her canavar loncaya tecrübe kazandırır; lonca seviyesi üyelerin tecrübe bonusunu artırır.

- **Kasa**: altın ve eşyaları üyelerle paylaşırsın. Hediye eşyalar konamaz.
- **Görevler**: günlük ve haftalık görevleri bütün üyeler birlikte yapar.
- **Savaş**: lider ve yardımcılar başka bir loncaya bahisli savaş ilan edebilir. Hedef sayıya önce ulaşan lonca kazanır.

Loncadan ayrılınca 24 saat başka bir loncaya giremezsin.`,
  },
  pazar: {
    title: "Pazar",
    text: `
**Pazarcı**'da diğer oyuncuların ilanlarını ararsın ve kendi eşyalarını satışa koyarsın.

- İlan vermek küçük bir ücret ister; satılan eşyanın vergisi kazancından düşülür.
- Kazancın ve satılmayan eşyaların Pazar Kutunda seni bekler.
- Kilitli, hediye ve süreli eşyalar satılamaz.

Yanındaki bir oyuncuyla doğrudan takas için ona tıkla ve “Ticaret” de.`,
  },
  vip: {
    title: "VIP",
    text: `
VIP süresini **Mağaza**'dan ({shop}) Ejder Parası ile alırsın. VIP seviyen adının yanında görünür.

Bir arkadaşına da hediye edebilirsin: Arkadaşlar penceresinde ({friends}) adının yanındaki **👑 VIP** düğmesine bas. Süre onun, VIP puanı senin olur.`,
  },
  otoav: {
    title: "Oto Av",
    text: `
Oto Av ({autoHunt}) karakterini olduğu yerin çevresinde kendiliğinden avlandırır. Hangi canavarlara saldıracağını, neyi toplayacağını ve ne zaman iksir içeceğini sen seçersin.

Her günün belli bir Oto Av süresi vardır. Kasabada çalışmaz; çantan dolunca durmasını isteyebilirsin.`,
  },
  gizli: {
    title: "Gizli yerler",
    text: `
Haritalarda hafifçe parıldayan yerler vardır. Birinin yanına git, {interact} tuşuna (dokunmatik ekranda “Al / Konuş” düğmesine) bas ve arama bitene kadar kıpırdama: şifalı ot ya da çok daha değerli bir şey bulabilirsin.

Bir yer arandıktan bir süre sonra başka bir yer parıldar.`,
  },
  hareket: {
    title: "Hareketler ve ipuçları",
    text: `
🙂 düğmesinden (dokunmatik ekranda menüdeki “Hareketler”den) bir hareket seç ya da sohbete adını yaz: \`/selam\`, \`/dans\`, \`/otur\`, \`/alkis\`, \`/guler\`, \`/aglar\`, \`/evet\`, \`/hayir\`, \`/konus\`, \`/bekle\`, \`/zafer\`. Yürüyünce hareket biter. Ölüyken ve at üstünde hareket yapamazsın.

Yeni başlayanlar için çıkan ipucu baloncuklarını Ayarlar penceresinden kapatabilir ya da baştan başlatabilirsin.`,
  },
} satisfies Record<string, Page>;

export type HelpPageId = keyof typeof PAGES;

export const HELP_PAGES = (Object.keys(PAGES) as HelpPageId[]).map((id) => ({ id, ...(PAGES[id] as Page) }));
